// Programs that start with the PC, before anybody logs in: services of the user, which need no
// rights over others.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct BootService {
    std::string name;  // "zorvane"
    std::string description;
    std::vector<std::string> command;  // a native path and its arguments
    // Lines of the section "Service" that this one needs, "OOMPolicy=continue".
    std::vector<std::string> settings = {};
};

// Whether it was ever switched on for this PC. Switching it off leaves its file.
bool has_boot_service(const std::string& name);
bool is_boot_service_on(const std::string& name);

// What the option --at-boot of a program does: "on", which starts it now, too, "off", or "", which
// is on at first and from then on as the owner has left it. That is what an installer wants. A user
// has one service of a name: that of another root folder gives way to "on" only. It comes along
// with his home, also to another PC or user. Answers with "", or with a sentence that tells what
// failed and what to do.
std::string set_boot_service(const BootService& service, std::string_view value);
std::string switch_off_boot_service(const std::string& name);

// Ends one that hangs, whatever it does: the system starts it again in some seconds. False when it
// did not run.
bool kill_boot_service(const std::string& name);

// Deletes its files, of which the running services are told by the other functions.
void forget_boot_service(const std::string& name);

}  // namespace platform
