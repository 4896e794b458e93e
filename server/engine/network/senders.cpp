#include "server/engine/network/senders.h"

#include "net/sockets/address.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/network/connections.h"
#include "server/engine/network/peers/client.h"
#include "server/engine/network/peers/client_list.h"
#include "services/packets/codes.h"

namespace zn {
namespace {

constexpr size_t kMostWaiting = 256;  // notices, and as many calls
constexpr int64_t kConnectMs = 8000;
constexpr int64_t kFollowMs = 50;  // for so long new notices wait behind a call

}  // namespace

Senders::Senders(ClientList& clients, Connections& connections, ServerLog& log)
    : clients_(clients), connections_(connections), log_(log), worker_(kMostWaiting) {}

Senders::~Senders() {
    worker_.Stop();
    for (const Call& call : calls_) sock_close(call.socket);
}

void Senders::ToEmergencyMonitor(const std::u16string& host, uint16_t port, PacketBytes packet) {
    worker_.Post([=, this, packet = std::move(packet)] {
        if (SockAddr found; sock_addrbyname(found, host.c_str())) {
            const uint32_t address = get_sock_addr_uint(found);
            const auto is_monitor = [&](const ZnClient& c) {
                return c.address() == address && !c.media_login &&
                       c.ask_flags & kAskEmergencyMonitor;
            };
            if (!clients_.PushToFirst(is_monitor, packet)) Connect(address, port, packet, host);
        } else {
            TellUnreached(host);
        }
        FollowCallsSoon();
    });
}

void Senders::ToBackupConsole(uint32_t address, PacketBytes packet) {
    worker_.Post([=, this, packet = std::move(packet)] {
        const auto is_backup_console = [&](const ZnClient& c) {
            return c.is_outgoing() && c.address() == address &&
                   c.peer_port() == kBackupConsolePort && !c.media_login;
        };
        if (!clients_.PushToFirst(is_backup_console, packet)) {
            Connect(address, kBackupConsolePort, packet);
        }
        FollowCallsSoon();
    });
}

void Senders::TellUnreached(const std::u16string& monitor) {
    if (monitor.empty()) return;
    log_.WriteLog(kLogCritical, kLogNetwork, u"The emergency monitor %s could not be called.",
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
