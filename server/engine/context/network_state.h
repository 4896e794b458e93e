// How the recorder is reached just now: what the network record said when it was last applied.
#pragma once

#include <atomic>
#include <cstdint>

#include "common/sync/cs.h"
#include "config/records/network.h"

namespace zn {

// Addresses have their first number in the top byte.
struct NetAddressing {
    bool dhcp = false;
    uint32_t address = 0, subnet = 0, gateway = 0;
    // The servers that were entered for this PC; 0 for those that the router gives.
    uint32_t dns[2] = {}, wins[2] = {};
};

inline NetAddressing addressing_of(const cfgSET_NETINFO& record) {
    const bool are_routers = record.bDHCP && record.bAutoDNS;
    return {record.bDHCP != 0,
            record.uIP,
            record.uSubnet,
            record.uGateway,
            {are_routers ? 0 : record.uPDNS, are_routers ? 0 : record.uSDNS},
            {record.uPWINS, record.uSWINS}};
}

bool has_router();  // whether the PC has a gateway now

// Puts the addresses that the PC really has into the record.
void take_addressing_from_system(cfgSET_NETINFO& record);

constexpr bool is_port(uint32_t number) { return number > 0 && number <= UINT16_MAX; }

class NetworkState {
 public:
    std::atomic<uint16_t> wanted_port = 12000;  // as in cfgSET_NETINFO
    // The port where consoles connect: another one while the wanted port cannot be opened.
    std::atomic<uint16_t> port = 12000;
    std::atomic<uint32_t> bandwidth = 0;       // as in cfgSET_NETINFO
    std::atomic<uint8_t> connect_type = 0;     // 0: closed to other PCs
    std::atomic<uint32_t> max_acceptable = 0;  // other PCs at a time; administrators always get in

    NetAddressing GetNetInfo() const {
        CsGuard guard(lock_);
        return addressing_;
    }
    void SetNetInfo(const NetAddressing& addressing) {
        CsGuard guard(lock_);
        addressing_ = addressing;
    }

 private:
    mutable Cs lock_;
    NetAddressing addressing_;
};

}  // namespace zn
