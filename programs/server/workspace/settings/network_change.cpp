#include "programs/server/workspace/settings/network_change.h"

#include <algorithm>

#include "platform/machine/options.h"
#include "platform/windows/message.h"
#include "programs/server/workspace/settings/setup_changes.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/network/listener.h"
#include "server/engine/network/peers/client_list.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"
#include "services/system/net_settings.h"

namespace zn {
namespace {

void tell_refusal(ServerLog& log, const char16_t* what) {
    log.WriteLog(kLogCritical, kLogNetwork, u"the %s of the PC could not be changed.%s", what,
                 platform::options().set_network
                     ? u""
                     : u" the options do not allow it: see Options in the guide.");
}

// Takes out of the record what could not be applied, and tells the consoles that show it.
template <class Correct>
void correct_record(DvrSvrCtx& context, Correct correct) {
    context.settings().Update<cfgSET_NETINFO>(correct);
    platform::post_message(platform::HWND_BROADCAST, g_uUpdateSetupMsg,
                           setup_change(context.network().port, kSetupNetwork), kLocalAddress);
}

// When the system has refused a change, puts back into the record what the PC has.
void take_back(DvrSvrCtx& context, const NetAddressing& before) {
    correct_record(context, [&](cfgSET_NETINFO& record) {
        record.bDHCP = before.dhcp;
        record.uIP = before.address;
        record.uSubnet = before.subnet;
        record.uGateway = before.gateway;
        record.bAutoDNS = !before.dns[0] && !before.dns[1];
        take_addressing_from_system(record);
    });
    context.network().SetNetInfo(addressing_of(*context.settings().Get<cfgSET_NETINFO>()));
}

enum class Address { kStays, kMoved, kRefused };

Address apply_address(DvrSvrCtx& context, const NetAddressing& before, const NetAddressing& now) {
    const bool other_source = now.dhcp != before.dhcp;
    const bool moves = !now.dhcp && now.address != before.address;
    if (!other_source && !moves &&
        (now.dhcp || (now.subnet == before.subnet && now.gateway == before.gateway))) {
        return Address::kStays;
    }
    // Tells the consoles first, because they cannot be reached afterwards.
    if (moves && platform::options().set_network) {
        context.clients().SendNetIpChg(before.address, now.address);
    }
    if (SetNetAddrToSys(now.dhcp, now.address, now.subnet, now.gateway)) {
        return moves || other_source ? Address::kMoved : Address::kStays;
    }
    tell_refusal(context.log(), u"address");
    take_back(context, before);
    return Address::kRefused;
}

void apply_name_servers(DvrSvrCtx& context, const NetAddressing& before, const NetAddressing& now) {
    // Name servers that came with a lease go with it, even if the record names the same ones.
    const bool stay = before.dhcp == now.dhcp && std::ranges::equal(before.dns, now.dns);
    if (!stay && !SetNetDnsToSys(now.dns[0], now.dns[1])) {
        tell_refusal(context.log(), u"DNS servers");
        take_back(context, before);
    }
    if (!std::ranges::equal(before.wins, now.wins) && !SetNetWinsToSys(now.wins[0], now.wins[1])) {
        tell_refusal(context.log(), u"WINS servers");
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
    if (!is_port(record.uPort) || record.uPort == network.wanted_port) return;
    const uint16_t old_port = network.wanted_port;
    if (record.uPort != network.port && !is_free(record.uPort)) {
        context.log().WriteLog(kLogCritical, kLogNetwork,
                               u"port %d cannot be opened. consoles still connect to port %d.",
                               record.uPort, network.port.load());
        return correct_record(context, [&](cfgSET_NETINFO& now) { now.uPort = old_port; });
    }
    network.wanted_port = record.uPort;  // the listener goes there, and tells the consoles
}

}  // namespace

// Compares the record with what it said before, and not with the PC: when the router has changed a
// lease meanwhile, that is no change of the settings.
void apply_network(DvrSvrCtx& context, const cfgSET_NETINFO& record) {
    const NetAddressing before = context.network().GetNetInfo(), now = addressing_of(record);
    context.network().SetNetInfo(now);
    // With DHCP, sets the name servers first: before the PC gets a lease, it must know whether to
    // use the name servers that come with it.
    if (now.dhcp) apply_name_servers(context, before, now);
    const Address address = apply_address(context, before, now);
    if (!now.dhcp && address != Address::kRefused) apply_name_servers(context, before, now);
    apply_listener(context, record);
    if (address != Address::kMoved) return;
    context.log().WriteLog(kLogNormal, kLogNetwork, u"ip is changed.");
    context.CallbackFunc();
}

}  // namespace zn
