#include "server/engine/context/network_state.h"

#include "services/system/net_settings.h"

namespace zn {

void take_addressing_from_system(cfgSET_NETINFO& record) {
    const auto take = [](uint32_t& field, uint32_t value) {
        if (value) field = value;
    };
    uint32_t address, mask, gateway, wins[2];
    GetNetAddrFromSys(record.bDHCP, address, mask, gateway);
    GetNetDnsFromSys(record.uPDNS, record.uSDNS);
    GetNetWinsFromSys(wins[0], wins[1]);
    take(record.uIP, address);
    take(record.uSubnet, mask);
    take(record.uGateway, gateway);
    take(record.uPWINS, wins[0]);
    take(record.uSWINS, wins[1]);
}

}  // namespace zn
