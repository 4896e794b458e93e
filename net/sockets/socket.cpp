#include "net/sockets/socket.h"

#include <errno.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

#include <algorithm>
#include <mutex>

#include "common/sync/threads.h"
#include "common/time/clocks.h"
#include "net/sockets/address.h"
#include "net/sockets/send_cap.h"
#include "net/sockets/socket_table.h"

namespace zn {
namespace {

constexpr uint32_t kNonBlocking = 1;
constexpr int kReceiveWait = 100;     // ms
constexpr int kSendWait = 3000;       // ms without progress
constexpr int kConnectWait = 20'000;  // ms, of a caller that waits

const sockaddr* raw(const SockAddr& address) { return reinterpret_cast<const sockaddr*>(&address); }
sockaddr* raw(SockAddr& address) { return reinterpret_cast<sockaddr*>(&address); }

bool set_option(int sock, int level, int option, int value) {
    return setsockopt(sock, level, option, &value, sizeof value) == 0;
}

bool set_nonblocking(int sock, int on) { return ioctl(sock, FIONBIO, &on) == 0; }

bool bind_any(int sock, uint16_t port) {
    SockAddr address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    return bind(sock, raw(address), sizeof address) == 0;
}

// Half a minute without an answer to our questions ends a quiet connection.
void tune_tcp(int sock) {
    set_option(sock, IPPROTO_TCP, TCP_NODELAY, 1);
    set_option(sock, SOL_SOCKET, SO_KEEPALIVE, 1);
    set_option(sock, IPPROTO_TCP, TCP_KEEPIDLE, 10);
    set_option(sock, IPPROTO_TCP, TCP_KEEPINTVL, 5);
    set_option(sock, IPPROTO_TCP, TCP_KEEPCNT, 4);
}

// Calls on a connection end after a while, also on a blocking socket: a thread that is to stop can
// look up. Not for listening sockets, whose accept waits for as long as it takes.
void limit_waits(int sock) {
    const timeval receive{0, kReceiveWait * 1000}, send{kSendWait / 1000, 0};
    setsockopt(sock, SOL_SOCKET, SO_RCVTIMEO, &receive, sizeof receive);
    setsockopt(sock, SOL_SOCKET, SO_SNDTIMEO, &send, sizeof send);
}

// Whether what we sent has gone unanswered for half a minute. The system asks no questions while
// data is on its way, and would go on sending for a quarter of an hour. A peer that is there but
// does not read (a console that pauses) answers.
bool is_lost(int sock) {
    tcp_info info{};
    socklen_t size = sizeof info;
    return getsockopt(sock, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 &&
           (info.tcpi_retransmits > 2 || info.tcpi_probes > 1) && info.tcpi_last_ack_recv > 30'000;
}

// The state of a connect that is under way, after waiting for it up to `ms`: 1 connected, 0 still
// connecting, 2 failed.
int follow_connect(SockEntry& entry, int64_t ms) {
    if (!entry.connected) return 2;
    if (!entry.pending) return 1;
    const int64_t left = std::max<int64_t>(0, entry.connect_deadline - hqtime_now_ms());
    const int ready = wait_socket(entry.sock, POLLOUT, std::min(ms, left));
    if (ready == 0 && hqtime_now_ms() < entry.connect_deadline) return 0;
    // Two threads may ask, and the system tells the error once.
    const std::lock_guard guard(entry.connect_mutex);
    if (!entry.pending) return entry.connected ? 1 : 2;
    int error = 0;
    socklen_t size = sizeof error;
    entry.connected =
        ready > 0 && getsockopt(entry.sock, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
    entry.pending = false;
    return entry.connected ? 1 : 2;
}

// Does not wait, whatever the socket's mode.
int start_connect(SockEntry& entry, const SockAddr& address, int64_t timeout_ms) {
    // The port is chosen with the address, so that as many connections as there are pairs can
    // exist.
    set_option(entry.sock, IPPROTO_IP, IP_BIND_ADDRESS_NO_PORT, 1);
    if (!bind_any(entry.sock, 0)) return 0;
    if (entry.blocking) set_nonblocking(entry.sock, 1);
    const bool done = connect(entry.sock, raw(address), sizeof address) == 0;
    const bool under_way = !done && errno == EINPROGRESS;
    if (entry.blocking) set_nonblocking(entry.sock, 0);
    if (!done && !under_way) return 0;
    limit_waits(entry.sock);
    entry.connect_deadline = timeout_ms < 0 ? INT64_MAX : hqtime_now_ms() + timeout_ms;
    entry.pending = under_way;
    entry.connected = true;
    entry.local_port = bound_port(entry.sock);
    return 1;
}

int connect_tcp(SockEntry& entry, const SockAddr& address) {
    if (!entry.blocking) return start_connect(entry, address, -1);
    return start_connect(entry, address, kConnectWait) && follow_connect(entry, kConnectWait) == 1;
}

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

struct SharedCap {
    // Clear while there is neither a cap nor news of one: then a send asks nothing else.
    std::atomic<bool> active = false;
    std::mutex mutex;  // guards the rest
    SendCap cap;
};

SharedCap& shared_cap() {
    static SharedCap cap;
    return cap;
}

// Everything on a blocking socket, unless the peer has stopped reading.
int send_some(SockEntry& entry, const char* data, int length) {
    for (int sent = 0;;) {
        const ssize_t n = send(entry.sock, data + sent, length - sent, MSG_NOSIGNAL);
        if (n < 0 && errno == EINTR) continue;
        if (n > 0) sent += static_cast<int>(n);
        if (n > 0 && sent < length && entry.blocking) continue;
        if (sent > 0 || n == 0) return sent;
        return would_block() && !is_lost(entry.sock) ? 0 : -1;
    }
}

// Sleeps off what the bytes cost.
void pay(SockEntry& entry, int bytes) {
    int64_t pause;
    {
        const std::lock_guard guard(shared_cap().mutex);
        pause = shared_cap().cap.charge(bytes, hqtime_now_ms());
    }
    const int64_t end = hqtime_now_ms() + pause;
    for (int64_t left = pause; left > 0 && !entry.closed; left = end - hqtime_now_ms()) {
        thr_sleep_ms(static_cast<uint32_t>(std::min<int64_t>(left, 100)));
    }
}

int send_tcp(SockEntry& entry, const void* data, int length) {
    if (entry.pending && follow_connect(entry, 8000) != 1) return -1;
    SharedCap& shared = shared_cap();
    const bool capped = shared.active;
    if (capped) {
        const std::lock_guard guard(shared.mutex);
        shared.cap.begin_send(hqtime_now_ms());
        shared.active = shared.cap.in_force() > 0;
    }
    const int sent = send_some(entry, static_cast<const char*>(data), length);
    if (capped && sent > 0 && entry.peer.sin_addr.s_addr != htonl(INADDR_LOOPBACK))
        pay(entry, sent);
    return sent;
}

int recv_tcp(SockEntry& entry, void* buffer, int size) {
    if (entry.pending && follow_connect(entry, 100) != 1) return -1;
    // A blocking socket waits in the call itself.
    for (bool waited = entry.blocking;; waited = true) {
        const ssize_t got = recv(entry.sock, buffer, size, 0);
        if (got > 0) return static_cast<int>(got);
        if (got == 0) return size == 0 ? 0 : -1;  // the peer has closed
        if (errno == EINTR) continue;
        if (!would_block()) return -1;
        if (!waited && wait_socket(entry.sock, POLLIN, kReceiveWait) > 0) continue;
        return is_lost(entry.sock) ? -1 : 0;
    }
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
    // Wakes a thread that still waits in a call on this socket. The group is left with the socket.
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

void sock_set_max_bandwidth(int cap) {
    const std::lock_guard guard(shared_cap().mutex);
    shared_cap().cap.set(cap);
    shared_cap().active = true;
}

int sock_get_max_bandwidth() {
    const std::lock_guard guard(shared_cap().mutex);
    return shared_cap().cap.in_force();
}

}  // namespace zn
