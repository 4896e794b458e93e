// The machine's IPv4 settings as they are now. Addresses have their first part in the top byte.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace platform {

struct Adapter {
    std::string name;  // "eth0"
    std::string description;
    bool dhcp = false;
    uint32_t address = 0, mask = 0, gateway = 0;
};

// All network cards, and other adapters that have an address, except loopback. The last one is the
// likely way out of the machine: the adapter with the default route. Without such a route, cards
// that belong to no bridge come last, and among them those with an address.
std::vector<Adapter> adapters();

std::vector<uint32_t> name_servers();

}  // namespace platform
