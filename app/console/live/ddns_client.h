// The dynamic DNS client, which keeps the PC's name up to date while a console runs.
#pragma once

namespace zn {

// Starts the DDNS program if the settings want it. That program ends with this console.
void start_ddns_client();

}  // namespace zn
