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

// All network cards, and whatever else has an address, except loopback. The last one leads out of
// the machine: it has the default route, or is a card that is no part of a bridge, if possible one
// with an address.
std::vector<Adapter> adapters();

std::vector<uint32_t> name_servers();

}  // namespace platform
