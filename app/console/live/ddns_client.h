// A console whose PC keeps a name at a dynamic DNS service does that while it runs.
#pragma once

namespace zn {

// Its window, if the settings want it. It is closed by ddns_close_window.
void start_ddns_client();

}  // namespace zn
