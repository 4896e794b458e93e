// The records of the open sockets.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>

#include "net/sockets/socket.h"

namespace zn {

// It owns the system's socket. Whoever uses the socket holds the entry, so its number cannot pass
// to another connection while a call on it is still running.
struct SockEntry {
    SockEntry(int sock, uint32_t kind) : sock(sock), kind(kind) {}
    ~SockEntry();
    SockEntry(const SockEntry&) = delete;
    SockEntry& operator=(const SockEntry&) = delete;

    const int sock;
    const uint32_t kind;
    std::atomic<bool> blocking = true;
    bool listening = false;
    uint16_t local_port = 0;
    SockAddr peer{};    // of the connection, or the sender of the last datagram
    SockAddr target{};  // where datagrams go while not connected

    // A connect that is under way is connected and pending.
    std::mutex connect_mutex;  // guards the change from pending to what came of it
    std::atomic<bool> connected = false;
    std::atomic<bool> pending = false;
    std::atomic<int64_t> connect_deadline = INT64_MAX;  // hqtime_now_ms

    // Reliable datagrams: the message sent last, and the one received last.
    uint32_t sent_tag = 0;
    uint32_t received_tag = 0;
    bool received_any = false;
};

using SockRef = std::shared_ptr<SockEntry>;

SockRef find_socket(int sock);  // null when it is not open
void add_socket(SockRef entry);
SockRef take_socket(int sock);  // and forget it

// Waits for one socket; 1 ready, 0 time out, -1 failure. -1 ms waits without limit.
int wait_socket(int sock, short events, int64_t ms);
bool would_block();  // what errno says
// The port that the system gave the socket.
uint16_t bound_port(int sock);

// The handshake of datagram connections.
int connect_datagrams(SockEntry& entry, const SockAddr& address);
SockRef accept_datagrams(SockEntry& listener, uint32_t flags);

}  // namespace zn
