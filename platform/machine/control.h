// Changes to the machine itself, made with the system's own tools. Each returns false, and starts
// nothing, unless the owner's options allow it. When a tool refuses, it prints the reason to the
// error output, and we return false. The caller logs.
#pragma once

#include <cstdint>
#include <string>

namespace platform {

// Milliseconds since 1970, UTC. Refused while the system keeps its clock in step by itself.
bool set_clock(int64_t unix_ms);
bool set_time_zone(const std::string& name);  // one of time_zones()
// Whether the system's time service is on. If it is off and set_clock() fails all the same, the
// options or the system don't let this user set the clock.
bool keeps_clock_itself();

// Addresses have their first part in the top byte; 0 is none. Both settings last beyond a restart.
bool set_adapter_address(const std::string& adapter, bool dhcp, uint32_t address, uint32_t mask,
                         uint32_t gateway);
bool set_name_servers(const std::string& adapter, uint32_t first, uint32_t second);

// True when the system has begun to go down.
bool restart_machine();
bool switch_off_machine();
// Logs off the user in whose desktop session this program runs.
bool end_desktop_session();

}  // namespace platform
