#include "server/engine/context/network_state.h"

#include "services/system/net_settings.h"

namespace zn {

bool has_router() {
    uint8_t is_leased;
    uint32_t address, mask, gateway;
    return GetNetAddrFromSys(is_leased, address, mask, gateway) && gateway;
}

void take_addressing_from_system(cfgSET_NETINFO& record) {
    uint8_t is_leased;
    uint32_t address, mask, gateway;
    GetNetAddrFromSys(is_leased, address, mask, gateway);
    if (!address) return;                          // the PC waits for a lease, or its cable is out
    if (!record.uIP) record.bAutoDNS = is_leased;  // a record without an address yet
    GetNetDnsFromSys(record.uPDNS, record.uSDNS);
    record.bDHCP = is_leased;
    record.uIP = address;
    record.uSubnet = mask;
    if (gateway) record.uGateway = gateway;
}

}  // namespace zn
