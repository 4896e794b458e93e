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

// Cards, and whatever else has an address, but loopback. The one that leads out comes last: that
// with the default route, else a card that is no part of a bridge, with an address if there is one.
std::vector<Adapter> adapters();

std::vector<uint32_t> name_servers();

}  // namespace platform
