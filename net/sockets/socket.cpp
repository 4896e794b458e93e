#include "net/sockets/socket.h"

#include <errno.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>

#include <algorithm>

#include "net/sockets/address.h"
#include "net/sockets/socket_table.h"

namespace zn {
namespace {

constexpr uint32_t kNonBlocking = 1;

bool find_host(SockAddr& address, const char16_t* host, uint16_t port) {
    if (!sock_addrbyname(address, host)) return false;
    sock_setport(address, port);
    return true;
}

int join_group(SockEntry& entry, const SockAddr& address) {
    if (!IN_MULTICAST(ntohl(address.sin_addr.s_addr))) return 0;
    entry.target = address;
    ip_mreq group{address.sin_addr, {INADDR_ANY}};
    if (setsockopt(entry.sock, IPPROTO_IP, IP_ADD_MEMBERSHIP, &group, sizeof group) != 0) return 0;
    entry.local_port = bound_port(entry.sock);
    return sock_set_multicastttl(entry.sock, 1);
}

int send_datagram(SockEntry& entry, const void* data, int length) {
    const bool connected = entry.connected;
    const ssize_t sent =
        sendto(entry.sock, data, length, MSG_NOSIGNAL, connected ? nullptr : raw(entry.target),
               connected ? 0 : sizeof entry.target);
    return sent >= 0 ? static_cast<int>(sent) : would_block() ? 0 : -1;
}

int recv_datagram(SockEntry& entry, void* buffer, int size) {
    SockAddr sender{};
    socklen_t sender_size = sizeof sender;
    const ssize_t got = recvfrom(entry.sock, buffer, size, 0, raw(sender), &sender_size);
    if (got < 0) return would_block() ? 0 : -1;
    if (!entry.connected) entry.peer = sender;
    return static_cast<int>(got);
}

}  // namespace

int sock_open(uint16_t port, uint32_t kind, uint32_t flags) {
    if (kind > kSockReliableUdp) return -1;
    const bool tcp = kind == kSockTcp;
    const int mode = SOCK_CLOEXEC | (flags & kNonBlocking ? SOCK_NONBLOCK : 0);
    const int made = socket(AF_INET, (tcp ? SOCK_STREAM : SOCK_DGRAM) | mode, 0);
    if (made < 0) return -1;
    auto entry = std::make_shared<SockEntry>(made, kind);
    const int sock = entry->sock;
    entry->blocking = !(flags & kNonBlocking);
    if (tcp) tune_tcp(sock);
    set_option(sock, SOL_SOCKET, SO_REUSEADDR, 1);
    if (!tcp || port != 0) {
        if (!bind_any(sock, port)) return -1;
        entry->local_port = bound_port(sock);
    }
    if (kind == kSockBroadcast) {
        if (!set_option(sock, SOL_SOCKET, SO_BROADCAST, 1)) return -1;
        entry->target.sin_family = AF_INET;
        entry->target.sin_addr.s_addr = htonl(INADDR_BROADCAST);
        entry->target.sin_port = htons(port);
    }
    add_socket(std::move(entry));
    return sock;
}

void sock_close(int sock) {
    const SockRef entry = take_socket(sock);
    if (!entry) return;
    entry->closed = true;
    // Wakes a thread that still waits in a call on this socket. The system leaves a multicast group
    // when the socket closes.
    shutdown(sock, SHUT_RDWR);
}

int sock_listen(int sock, int backlog) {
    const SockRef entry = find_socket(sock);
    if (!entry) return 0;
    if (entry->listening) return 1;
    if (entry->kind == kSockTcp) {
        if (entry->local_port == 0 && !bind_any(sock, 0)) return 0;
        if (listen(sock, backlog > 0 ? backlog : SOMAXCONN) != 0) return 0;
        entry->local_port = bound_port(sock);
    }
    entry->listening = true;
    return 1;
}

int sock_accept(int sock, uint32_t flags) {
    const SockRef listener = find_socket(sock);
    if (!listener || !listener->listening) return -1;
    SockRef entry;
    if (listener->kind == kSockTcp) {
        SockAddr peer{};
        socklen_t size = sizeof peer;
        const int mode = SOCK_CLOEXEC | (flags & kNonBlocking ? SOCK_NONBLOCK : 0);
        const int made = accept4(sock, raw(peer), &size, mode);
        if (made < 0) return -1;
        entry = std::make_shared<SockEntry>(made, kSockTcp);
        entry->peer = peer;
        tune_tcp(entry->sock);
        limit_waits(entry->sock);
    } else if (listener->kind == kSockUdp || listener->kind == kSockReliableUdp) {
        entry = accept_datagrams(*listener, flags);
    }
    if (!entry) return -1;
    entry->blocking = !(flags & kNonBlocking);
    entry->local_port = bound_port(entry->sock);
    entry->connected = true;
    const int accepted = entry->sock;
    add_socket(std::move(entry));
    return accepted;
}

int sock_connect(int sock, const SockAddr& address) {
    const SockRef entry = find_socket(sock);
    if (!entry) return 0;
    entry->peer = address;
    switch (entry->kind) {
        case kSockTcp:
            return connect_tcp(*entry, address);
        case kSockUdp:
        case kSockReliableUdp:
            return connect_datagrams(*entry, address);
        case kSockMulticast:
            return join_group(*entry, address);
    }
    return 0;
}

int sock_connect(int sock, const char16_t* host_port) {
    SockAddr address;
    return sock_addrbyname(address, host_port) && sock_connect(sock, address);
}

int sock_connect(int sock, const char16_t* host, uint16_t port) {
    SockAddr address;
    return find_host(address, host, port) && sock_connect(sock, address);
}

int sock_connect_async(int sock, const SockAddr& address, int64_t timeout_ms) {
    const SockRef entry = find_socket(sock);
    if (!entry || entry->kind != kSockTcp) return sock_connect(sock, address);
    entry->peer = address;
    return start_connect(*entry, address, timeout_ms);
}

int sock_connect_async(int sock, const char16_t* host_port, int64_t timeout_ms) {
    SockAddr address;
    return sock_addrbyname(address, host_port) && sock_connect_async(sock, address, timeout_ms);
}

int sock_connect_async(int sock, const char16_t* host, uint16_t port, int64_t timeout_ms) {
    SockAddr address;
    return find_host(address, host, port) && sock_connect_async(sock, address, timeout_ms);
}

int sock_async_stat(int sock) {
    const SockRef entry = find_socket(sock);
    return entry ? follow_connect(*entry, 0) : 2;
}

int sock_send(int sock, const void* data, int length, int) {
    const SockRef entry = find_socket(sock);
    if (!entry) return -1;  // closed: a sender that takes 0 for "try again" would never end
    if (length < 0) return 0;
    if (entry->kind == kSockTcp) return send_tcp(*entry, data, length);
    if (entry->kind != kSockReliableUdp) return send_datagram(*entry, data, length);
    errno = 0;
    const int result = sock_send_mqudp(sock, data, length);
    return result == 0 ? length : result == -1 && would_block() ? 0 : -1;
}

int sock_recv(int sock, void* buffer, int size) {
    const SockRef entry = find_socket(sock);
    if (!entry) return -1;
    if (size < 0) return 0;
    if (entry->kind == kSockTcp) return recv_tcp(*entry, buffer, size);
    if (entry->kind == kSockReliableUdp) return sock_recv_mqudp(sock, buffer, size);
    return recv_datagram(*entry, buffer, size);
}

bool SockSet::has(int sock) const { return std::ranges::find(sockets_, sock) != sockets_.end(); }

int sock_select(SockSet* read, SockSet* write, SockSet* error, int64_t timeout_ms) {
    struct Wanted {
        SockSet* set;
        short events;
        short found;
    };
    const Wanted wanted[] = {{read, POLLIN, POLLIN | POLLHUP | POLLERR},
                             {write, POLLOUT, POLLOUT | POLLERR},
                             {error, POLLPRI, POLLPRI | POLLERR}};
    std::vector<pollfd> items;
    for (const Wanted& part : wanted) {
        if (!part.set) continue;
        for (const int sock : part.set->sockets_) items.push_back({sock, part.events, 0});
    }
    const int ready = poll(items.data(), items.size(),
                           static_cast<int>(std::min<int64_t>(timeout_ms, INT32_MAX)));
    if (ready < 0 && errno != EINTR) return -1;
    int count = 0;
    size_t next = 0;
    for (const Wanted& part : wanted) {
        if (!part.set) continue;
        std::vector<int> left;
        for (const int sock : part.set->sockets_) {
            const short events = ready > 0 ? items[next].revents : 0;
            ++next;
            if (events & POLLNVAL) return -1;
            if (events & part.found) left.push_back(sock);
        }
        count += static_cast<int>(left.size());
        part.set->sockets_ = std::move(left);
    }
    return count;
}

int sock_set_nonblock(int sock, int on) {
    if (!set_nonblocking(sock, on != 0)) return 0;
    if (const SockRef entry = find_socket(sock)) entry->blocking = !on;
    return 1;
}

int sock_set_broadcast(int sock, int on) {
    return set_option(sock, SOL_SOCKET, SO_BROADCAST, on != 0);
}

int sock_set_reuseaddr(int sock, int on) {
    return set_option(sock, SOL_SOCKET, SO_REUSEADDR, on != 0);
}

int sock_set_tcpnodelay(int sock, int on) {
    return set_option(sock, IPPROTO_TCP, TCP_NODELAY, on != 0);
}

int sock_set_multicastttl(int sock, int ttl) {
    return set_option(sock, IPPROTO_IP, IP_MULTICAST_TTL, std::clamp(ttl, 1, 255));
}

int sock_local(int sock, SockAddr& address) {
    socklen_t size = sizeof address;
    if (getsockname(sock, raw(address), &size) != 0) return 0;
    const SockRef entry = find_socket(sock);
    if (address.sin_addr.s_addr == 0) address.sin_addr.s_addr = sock_hostaddr();
    if (address.sin_port == 0 && entry) sock_setport(address, entry->local_port);
    return 1;
}

int sock_peer(int sock, SockAddr& address) {
    const SockRef entry = find_socket(sock);
    socklen_t size = sizeof address;
    if (getpeername(sock, raw(address), &size) != 0) return 0;
    if (address.sin_addr.s_addr == 0 && entry) address.sin_addr = entry->peer.sin_addr;
    if (address.sin_port == 0 && entry) address.sin_port = entry->peer.sin_port;
    return 1;
}

uint16_t sock_port(int sock) {
    SockAddr address;
    return sock_local(sock, address) ? sock_getport(address) : 0;
}

}  // namespace zn
