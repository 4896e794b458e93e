// The table of the open sockets, and the functions that work on its entries.
#pragma once

#include <algorithm>
#include <atomic>
#include <memory>
#include <mutex>

#include "net/sockets/socket.h"

namespace zn {

// The tags of the last reliable messages, by which repeated and late datagrams are recognised.
class RecentTags {
 public:
    void add(uint32_t tag) { tags_[count_++ % std::size(tags_)] = tag; }
    bool has(uint32_t tag) const {
        const auto end = tags_ + std::min(count_, std::size(tags_));
        return std::find(tags_, end, tag) != end;
    }

 private:
    uint32_t tags_[64];
    size_t count_ = 0;
};

// An open socket of the system, closed with the last reference to the entry. A call that connects,
// accepts, sends or receives holds a reference, so the socket's number cannot go to another
// connection while the call runs.
struct SockEntry {
    // Takes over the socket `made`, and gives it another number (see renumber()).
    SockEntry(int made, uint32_t kind);
    ~SockEntry();
    SockEntry(const SockEntry&) = delete;
    SockEntry& operator=(const SockEntry&) = delete;

    const int sock;
    const uint32_t kind;
    std::atomic<bool> blocking = true;
    std::atomic<bool> closed = false;  // by sock_close; a call that still runs ends soon
    bool listening = false;
    uint16_t local_port = 0;
    SockAddr peer{};    // of the connection, or the sender of the last datagram
    SockAddr target{};  // where datagrams go while not connected

    // While a connect is under way, `connected` and `pending` are both true.
    std::mutex connect_mutex;  // guards the change from pending to connected or failed
    std::atomic<bool> connected = false;
    std::atomic<bool> pending = false;
    std::atomic<int64_t> connect_deadline = INT64_MAX;  // hqtime_now_ms

    // The tags of reliable datagrams.
    RecentTags sent;
    RecentTags received;
};

using SockRef = std::shared_ptr<SockEntry>;

SockRef find_socket(int sock);  // null when it is not open
void add_socket(SockRef entry);
SockRef take_socket(int sock);  // removes it from the table; null when it is not open

inline const sockaddr* raw(const SockAddr& address) {
    return reinterpret_cast<const sockaddr*>(&address);
}
inline sockaddr* raw(SockAddr& address) { return reinterpret_cast<sockaddr*>(&address); }
bool set_option(int sock, int level, int option, int value);
bool set_nonblocking(int sock, int on);
bool bind_any(int sock, uint16_t port);  // on all addresses
// Waits for one socket; 1 ready, 0 time out, -1 failure. -1 ms waits without limit.
int wait_socket(int sock, short events, int64_t ms);
bool would_block();  // whether errno says so
// The socket's local port; 0 when it has none.
uint16_t bound_port(int sock);

// Connections over TCP.
void tune_tcp(int sock);
void limit_waits(int sock);
int start_connect(SockEntry& entry, const SockAddr& address, int64_t timeout_ms);
int connect_tcp(SockEntry& entry, const SockAddr& address);
int follow_connect(SockEntry& entry, int64_t ms);
int send_tcp(SockEntry& entry, const void* data, int length);
int recv_tcp(SockEntry& entry, void* buffer, int size);

// The handshake of datagram connections.
int connect_datagrams(SockEntry& entry, const SockAddr& address);
SockRef accept_datagrams(SockEntry& listener, uint32_t flags);

}  // namespace zn
