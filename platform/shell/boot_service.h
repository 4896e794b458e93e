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
    // Further lines for the section "Service" of the service's file, such as "OOMPolicy=continue".
    std::vector<std::string> settings = {};
};

// Whether the service was ever switched on for this PC. It may be off now.
bool has_boot_service(const std::string& name);
bool is_boot_service_on(const std::string& name);

// Does what the option --at-boot of a program says. "on" switches the service on and starts it,
// "off" stops it and switches it off. "" is for installers: a new service is switched on, and one
// that exists stays as its owner has left it. A user has only one service of a name. If it belongs
// to another root folder, only "on" replaces it. The service's files lie in the user's home, so a
// home that is copied or moved takes the service along, also to another PC or user. Returns "", or
// a sentence that tells what failed and what to do.
std::string set_boot_service(const BootService& service, std::string_view value);
std::string switch_off_boot_service(const std::string& name);

// Kills a service that hangs. The system starts it again after some seconds. False when this PC has
// no such service, or when the system refuses.
bool kill_boot_service(const std::string& name);

// Only deletes the service's files. A service that runs goes on, so switch it off first.
void forget_boot_service(const std::string& name);

}  // namespace platform
