// The dynamic DNS client, which keeps the PC's name up to date while a console runs.
#pragma once

namespace zn {

// Opens the client's window if the settings want it. ddns_close_window closes it.
void start_ddns_client();

}  // namespace zn
