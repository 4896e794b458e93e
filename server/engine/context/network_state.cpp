#include "server/engine/context/network_state.h"

#include "services/system/net_settings.h"

namespace zn {

bool has_router() {
    uint8_t is_leased;
    uint32_t address, mask, gateway;
    return GetNetAddrFromSys(is_leased, address, mask, gateway) && gateway;
}

void take_addressing_from_system(cfgSET_NETINFO& record) {
    const auto take = [](uint32_t& field, uint32_t value) {
        if (value) field = value;
    };
    uint32_t address, mask, gateway;
    GetNetAddrFromSys(record.bDHCP, address, mask, gateway);
    if (!record.uIP) record.bAutoDNS = record.bDHCP;  // the first time
    GetNetDnsFromSys(record.uPDNS, record.uSDNS);
    take(record.uIP, address);
    take(record.uSubnet, mask);
    take(record.uGateway, gateway);
}

}  // namespace zn
