#include "server/engine/network/senders.h"

#include <algorithm>

#include "net/sockets/address.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/network/connections.h"
#include "server/engine/network/peers/client.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/network/peers/passports.h"

namespace zn {
namespace {

constexpr size_t kMostWaiting = 256;  // notices, and as many calls
constexpr int64_t kConnectMs = 8000;
constexpr int64_t kFollowMs = 50;  // for so long new notices wait behind a call

PacketBytes packet_of(const PKB_EMG_MONITOR_ASK& notice) {
    return make_packet(kNotifyEmergencyMonitor, write_body(notice));
}

}  // namespace

Senders::Senders(DvrSvrCtx& ctx, Passports& passports, Connections& connections)
    : ctx_(ctx), passports_(passports), connections_(connections), worker_(kMostWaiting) {}

Senders::~Senders() {
    worker_.Stop();
    for (const Call& call : calls_) sock_close(call.socket);
}

void Senders::ToEmergencyMonitor(const CalledMonitor& monitor, PKB_EMG_MONITOR_ASK notice) {
    worker_.Post([=, this]() mutable {
        if (SockAddr found; sock_addrbyname(found, monitor.host.c_str())) {
            const uint32_t address = get_sock_addr_uint(found);
            if (!TellConnectedMonitor(address, notice)) {
                notice.passport = passports_.ForEmergency(monitor, address);
                Connect(address, monitor.port, packet_of(notice), monitor.host);
            }
        } else {
            TellUnreached(monitor.host);
        }
        FollowCallsSoon();
    });
}

// Anybody behind the same router may ask for it. So it goes to those who see all that the monitor
// is shown, and with their own passport.
bool Senders::TellConnectedMonitor(uint32_t address, PKB_EMG_MONITOR_ASK notice) {
    const uint32_t shown = ~covert_cameras(ctx_) & ((uint64_t{1} << ctx_.GetCamCount()) - 1);
    const auto clients = ctx_.clients().All();
    const auto found = std::ranges::find_if(clients, [&](const auto& c) {
        return c->address() == address && c->is_console() && !c->has_ended() &&
               c->ask_flags & kAskEmergencyMonitor && !(shown & ~c->visible);
    });
    if (found == clients.end()) return false;
    notice.passport = passports_.ForLogin(*found);
    (*found)->Push(packet_of(notice));
    return true;
}

void Senders::ToBackupConsole(uint32_t address, PacketBytes packet) {
    worker_.Post([=, this, packet = std::move(packet)] {
        const auto is_backup_console = [&](const ZnClient& c) {
            return c.is_outgoing() && c.address() == address &&
                   c.peer_port() == kBackupConsolePort && !c.media_login;
        };
        if (!ctx_.clients().PushToFirst(is_backup_console, packet)) {
            Connect(address, kBackupConsolePort, packet);
        }
        FollowCallsSoon();
    });
}

void Senders::TellUnreached(const std::u16string& monitor) {
    if (monitor.empty()) return;
    ctx_.log().WriteLog(kLogCritical, kLogNetwork, u"The emergency monitor %s could not be called.",
                        monitor);
}

void Senders::Connect(uint32_t address, uint16_t port, const PacketBytes& packet,
                      const std::u16string& monitor) {
    for (Call& call : calls_) {
        if (call.address != address || call.port != port) continue;
        call.packets.insert(call.packets.end(), packet.begin(), packet.end());
        return;
    }
    if (calls_.size() >= kMostWaiting) return;
    SockAddr peer{};
    peer.sin_family = AF_INET;
    peer.sin_addr.s_addr = sock_htonl(address);
    sock_setport(peer, port);
    const int socket = sock_open(0, kSockTcp, 0);
    if (socket >= 0 && sock_connect_async(socket, peer, kConnectMs)) {
        calls_.push_back({socket, address, port, packet, monitor});
    } else {
        TellUnreached(monitor);
        sock_close(socket);
    }
}

// When the queue is full, one of the tasks in it tries again.
void Senders::FollowCallsSoon() {
    if (!following_ && !calls_.empty()) following_ = worker_.Post([this] { FollowCalls(); });
}

void Senders::FollowCalls() {
    SockSet connected;
    for (const Call& call : calls_) connected.add(call.socket);
    sock_select(nullptr, &connected, nullptr, kFollowMs);
    std::erase_if(calls_, [&](const Call& call) { return Finish(call); });
    following_ = false;
    FollowCallsSoon();
}

// False while it is under way.
bool Senders::Finish(const Call& call) {
    enum { kUnderWay, kConnected };
    const int state = sock_async_stat(call.socket);
    if (state == kUnderWay) return false;
    if (state != kConnected) {
        sock_close(call.socket);
        TellUnreached(call.monitor);
    } else if (const auto client = connections_.Add(call.socket, true)) {
        client->Push(call.packets);
    }
    return true;
}

}  // namespace zn
