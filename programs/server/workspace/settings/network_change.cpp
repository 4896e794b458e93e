#include "programs/server/workspace/settings/network_change.h"

#include "platform/machine/options.h"
#include "programs/server/workspace/settings/setup_changes.h"
#include "server/engine/context/context.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/server_log.h"
#include "server/engine/network/peers/client_list.h"
#include "services/identity/server_info.h"
#include "services/packets/notification_bodies.h"
#include "services/system/net_settings.h"

namespace zn {
namespace {

void tell_refusal(ServerLog& log, const char16_t* what) {
    log.WriteLog(kLogCritical, kLogNetwork, u"the %s of the PC could not be changed.%s", what,
                 platform::options().set_network ? u"" : u" the options do not allow it.");
}

// True when the PC must restart for it.
bool apply_address(DvrSvrCtx& context, const cfgSET_NETINFO& record) {
    const bool allowed = platform::options().set_network;
    uint8_t dhcp;
    uint32_t address, mask, gateway;
    if (!GetNetAddrFromSys(dhcp, address, mask, gateway)) {
        const NetAddressing before = context.network().GetNetInfo();
        context.network().SetNetInfo(addressing_of(record));
        return allowed && (before.address != record.uIP || before.dhcp != (record.bDHCP != 0));
    }
    const bool moves = address != 0 && address != record.uIP;
    const bool other_source = !dhcp != !record.bDHCP;
    if (!moves && !other_source && mask == record.uSubnet && gateway == record.uGateway) {
        return false;
    }
    // Afterwards the consoles cannot be reached any more.
    if (moves && allowed) context.clients().SendNetIpChg(address, record.uIP);
    if (SetNetAddrToSys(record.bDHCP, record.uIP, record.uSubnet, record.uGateway)) {
        return moves || other_source;
    }
    tell_refusal(context.log(), u"address");
    return false;
}

void apply_name_servers(ServerLog& log, const cfgSET_NETINFO& record) {
    uint32_t first, second;
    if (GetNetDnsFromSys(first, second) && (first != record.uPDNS || second != record.uSDNS) &&
        !SetNetDnsToSys(record.uPDNS, record.uSDNS)) {
        tell_refusal(log, u"DNS servers");
    }
    if (GetNetWinsFromSys(first, second) && (first != record.uPWINS || second != record.uSWINS) &&
        !SetNetWinsToSys(record.uPWINS, record.uSWINS)) {
        tell_refusal(log, u"WINS servers");
    }
}

void apply_listener(DvrSvrCtx& context, const cfgSET_NETINFO& record) {
    NetworkState& network = context.network();
    network.connect_type = record.btConType;
    network.bandwidth = record.uBandwidth;
    const uint32_t most = std::min(record.uMaxAcceptable, kMostRemoteUsers);
    if (network.max_acceptable.exchange(most) != most) {
        context.log().WriteLog(kLogNormal, kLogNetwork,
                               u"the number of max remote user is changed.");
    }
    if (!is_port(record.uPort) || record.uPort == network.port) return;
    const uint16_t old_port = network.port.exchange(record.uPort);
    SetServerListenPort(record.uPort);
    context.clients().SendNetInfoChange({kNetPortChanged, old_port, record.uPort, {}, {}});
}

}  // namespace

void apply_network(DvrSvrCtx& context, const cfgSET_NETINFO& record) {
    const bool restart = apply_address(context, record);
    apply_name_servers(context.log(), record);
    apply_listener(context, record);
    if (!restart) return;
    context.log().WriteLog(kLogNormal, kLogNetwork, u"ip is changed.");
    context.CallbackFunc();
}

}  // namespace zn
