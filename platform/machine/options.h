// What the PC's owner allows the suite to do: the file "options" in the root.
#pragma once

#include <string>

namespace platform {

struct Options {
    bool set_clock = false;         // the clock and the time zone
    bool set_network = false;       // the address and the name servers
    bool power = false;             // restart, switch off, end the desktop session
    bool empty_passwords = false;   // logins without a password from other PCs
    bool alarm_box = false;         // alarm contacts are those of a box on COM5, not the board's
    bool web_page = false;          // browsers on other PCs get a page
    std::string crash_report_host;  // "" when reports stay on this PC
};

// Reads the file anew each time. On a new PC the first call makes it, with everything off.
Options options();

}  // namespace platform
