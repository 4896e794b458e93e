// Connections over TCP.
#include <errno.h>
#include <netinet/tcp.h>
#include <poll.h>

#include <algorithm>
#include <mutex>

#include "common/sync/threads.h"
#include "common/time/clocks.h"
#include "net/sockets/lost_line.h"
#include "net/sockets/send_cap.h"
#include "net/sockets/socket_table.h"

namespace zn {
namespace {

constexpr int kReceiveWait = 100;     // ms
constexpr int kSendWait = 3000;       // ms without progress
constexpr int kConnectWait = 20'000;  // ms, on a blocking socket

// Whether the peer's system has not acknowledged for `ms` what we sent. Our own system sends no
// keep-alive probes while data is on its way, and would repeat the data for a quarter of an hour. A
// peer that is there but does not read (a console that pauses) still acknowledges.
bool is_lost(int sock, uint32_t ms = 30'000) {
    tcp_info info{};
    socklen_t size = sizeof info;
    const bool lost = getsockopt(sock, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 &&
                      (info.tcpi_retransmits > 2 || info.tcpi_probes > 1) &&
                      info.tcpi_last_ack_recv > ms;
    // Makes the close drop what is unsent. Otherwise the system would still deliver it when the
    // line comes back, and by then it is out of date.
    const linger hard{1, 0};
    if (lost) setsockopt(sock, SOL_SOCKET, SO_LINGER, &hard, sizeof hard);
    return lost;
}

struct SharedCap {
    // While this is false, there is no cap, and a send needn't lock the mutex.
    std::atomic<bool> active = false;
    std::mutex mutex;  // guards the rest
    SendCap cap;
};

SharedCap& shared_cap() {
    static SharedCap cap;
    return cap;
}

// Sends everything on a blocking socket, unless the peer has stopped reading; on a non-blocking
// one, what the system takes at once.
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

// Sleeps for as long as the cap demands after `bytes` were sent.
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

}  // namespace

// Makes the system end a quiet connection when the peer's system has been silent for half a minute.
void tune_tcp(int sock) {
    set_option(sock, IPPROTO_TCP, TCP_NODELAY, 1);
    set_option(sock, SOL_SOCKET, SO_KEEPALIVE, 1);
    set_option(sock, IPPROTO_TCP, TCP_KEEPIDLE, 10);
    set_option(sock, IPPROTO_TCP, TCP_KEEPINTVL, 5);
    set_option(sock, IPPROTO_TCP, TCP_KEEPCNT, 4);
}

// Limits how long a send or receive waits on a blocking socket, so that its thread notices that it
// is to stop. Not for listening sockets, whose accept waits until a client comes.
void limit_waits(int sock) {
    const timeval receive{0, kReceiveWait * 1000}, send{kSendWait / 1000, 0};
    setsockopt(sock, SOL_SOCKET, SO_RCVTIMEO, &receive, sizeof receive);
    setsockopt(sock, SOL_SOCKET, SO_SNDTIMEO, &send, sizeof send);
}

// The state of a connect that is under way, after waiting for it up to `ms`: 1 connected, 0 still
// connecting, 2 failed.
int follow_connect(SockEntry& entry, int64_t ms) {
    if (!entry.connected) return 2;
    if (!entry.pending) return 1;
    const int64_t left = std::max<int64_t>(0, entry.connect_deadline - hqtime_now_ms());
    const int ready = wait_socket(entry.sock, POLLOUT, std::min(ms, left));
    if (ready == 0 && hqtime_now_ms() < entry.connect_deadline) return 0;
    // Two threads may ask at the same time, but the system reports the error only once.
    const std::lock_guard guard(entry.connect_mutex);
    if (!entry.pending) return entry.connected ? 1 : 2;
    int error = 0;
    socklen_t size = sizeof error;
    entry.connected =
        ready > 0 && getsockopt(entry.sock, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
    entry.pending = false;
    return entry.connected ? 1 : 2;
}

// Begins to connect. Does not wait, whatever the socket's mode.
int start_connect(SockEntry& entry, const SockAddr& address, int64_t timeout_ms) {
    // With this option, connect() chooses the local port, not bind(). So connections to different
    // peers can share a port, and the ports don't run out.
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

bool sock_is_lost(int sock, uint32_t ms) {
    const SockRef entry = find_socket(sock);
    return !entry || is_lost(entry->sock, ms);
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
