// The sockets of the whole suite: TCP with a cap on how much is sent, and four kinds of UDP.
//
// A socket is the system's number; the library keeps a record of each from sock_open or sock_accept
// to sock_close. A result of 0 from sock_send and sock_recv means "nothing now, try again", -1
// means that the connection is over. One thread sends and one receives on a socket; any may close
// it.
#pragma once

#include <netinet/in.h>

#include <vector>

#include "common/types.h"

namespace zn {

using SockAddr = sockaddr_in;

enum SockKind : uint32_t {
    kSockTcp = 0,
    kSockUdp = 1,          // connected by a short handshake
    kSockBroadcast = 2,    // to the socket's own port on all PCs of the network
    kSockMulticast = 3,    // to the group that sock_connect joins
    kSockReliableUdp = 4,  // like kSockUdp, and every datagram is acknowledged
};

// Flags: bit 0 makes the socket non-blocking. -1 on failure. A port other than 0 is bound at once.
int sock_open(uint16_t port, uint32_t kind, uint32_t flags);
void sock_close(int sock);

int sock_listen(int sock, int backlog);  // backlog 0: the system's largest
int sock_accept(int sock, uint32_t flags);

// Return 1 when connected, or when a non-blocking TCP socket has begun to connect. A blocking TCP
// socket waits up to 20 seconds, the handshake of UDP up to 6. Hosts may be names, also in
// "host:port".
int sock_connect(int sock, const SockAddr& address);
int sock_connect(int sock, const char16_t* host_port);
int sock_connect(int sock, const char16_t* host, uint16_t port);
// Make a TCP socket begin to connect, and don't wait for the peer, whatever the socket's mode. A
// connect that takes longer than the time-out has failed. Other kinds connect as with sock_connect.
int sock_connect_async(int sock, const SockAddr& address, int64_t timeout_ms);
int sock_connect_async(int sock, const char16_t* host_port, int64_t timeout_ms);
int sock_connect_async(int sock, const char16_t* host, uint16_t port, int64_t timeout_ms);
int sock_async_stat(int sock);  // 0 still connecting, 1 connected, 2 failed

// Bytes sent or received, 0 when there is nothing to do now, -1 when the connection is over. On a
// blocking TCP socket sock_send sends all, or less when the peer has not read for 3 seconds;
// sock_recv on TCP waits up to 100 ms for data. While a TCP socket is still connecting, sock_send
// first waits up to 8 seconds for the connection, and sock_recv up to 100 ms. They return -1 when
// the socket is not connected by then.
int sock_send(int sock, const void* data, int length, int = 0);
int sock_recv(int sock, void* buffer, int size);

// Sends a datagram until it is acknowledged, at most three times. Returns 0 when it was delivered,
// -1 when it is too long or the socket is closed or full, and -2 when no acknowledgement came.
// Returns -3 when one came, but for a datagram that this socket has not sent. The receiver gets the
// datagram once, however often it was sent.
int sock_send_mqudp(int sock, const void* data, int length);
int sock_recv_mqudp(int sock, void* buffer, int size);

// Sockets to wait for, any number of them.
class SockSet {
 public:
    void add(int sock) { sockets_.push_back(sock); }
    void clear() { sockets_.clear(); }
    bool has(int sock) const;
    const std::vector<int>& sockets() const { return sockets_; }

 private:
    friend int sock_select(SockSet*, SockSet*, SockSet*, int64_t);
    std::vector<int> sockets_;
};

// Waits until a socket is ready, and leaves only the ready ones in the sets (which may be null).
// With a `timeout_ms` of -1, waits without limit. Returns how many sockets the sets hold then, 0
// when the time ran out or a signal came, -1 on failure.
int sock_select(SockSet* read, SockSet* write, SockSet* error, int64_t timeout_ms);

int sock_set_nonblock(int sock, int on);
int sock_set_broadcast(int sock, int on);
int sock_set_reuseaddr(int sock, int on);
int sock_set_tcpnodelay(int sock, int on);
int sock_set_multicastttl(int sock, int ttl);  // held within 1 and 255

int sock_local(int sock, SockAddr& address);
int sock_peer(int sock, SockAddr& address);
uint16_t sock_port(int sock);  // 0 on failure

// What this process may send over TCP, in units of 1024 bits a second; 0 or less: no cap. Sending
// to 127.0.0.1 is never capped. A new cap is in force from the next send.
void sock_set_max_bandwidth(int cap);
int sock_get_max_bandwidth();

}  // namespace zn
