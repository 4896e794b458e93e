// Connections over UDP.
//
//   client                                    server, listening
//   "znsock:conn_req" NUL            ->
//                                    <-       new port (network order), "znsock:conn_ok" NUL,
//                                             from a new socket
//   empty datagram                  <->       empty datagram
//
// A reliable datagram is a 4-byte tag and the payload; the receiver sends the tag back.
#include <errno.h>
#include <poll.h>
#include <string.h>
#include <sys/socket.h>

#include <memory>
#include <random>
#include <vector>

#include "common/time/clocks.h"
#include "net/sockets/socket_table.h"

namespace zn {
namespace {

constexpr char kRequest[] = "znsock:conn_req";  // with its NUL
constexpr char kAnswer[] = "znsock:conn_ok";
constexpr int kTries = 3;
constexpr int64_t kEchoWait = 2000;
constexpr int kLongest = 65'507;  // bytes that a datagram can carry

#pragma pack(push, 1)
struct AnswerDatagram {
    uint16_t port;  // network order
    char text[sizeof kAnswer];
};
#pragma pack(pop)
static_assert(sizeof(AnswerDatagram) == 17);

ssize_t send_to(const SockEntry& entry, const void* data, size_t size) {
    if (entry.connected) return send(entry.sock, data, size, MSG_NOSIGNAL);
    const SockAddr& to = entry.target.sin_family ? entry.target : entry.peer;
    return sendto(entry.sock, data, size, MSG_NOSIGNAL, raw(to), sizeof to);
}

ssize_t receive(SockEntry& entry, void* buffer, size_t size) {
    SockAddr sender{};
    socklen_t sender_size = sizeof sender;
    const ssize_t got = recvfrom(entry.sock, buffer, size, MSG_DONTWAIT, raw(sender), &sender_size);
    if (got >= 0 && !entry.connected) entry.peer = sender;
    return got;
}

// Waits until something can be read. False when the time is up or the socket was closed.
bool can_receive(const SockEntry& entry, int64_t end) {
    const int64_t left = end - hqtime_now_ms();
    return left > 0 && wait_socket(entry.sock, POLLIN, left) > 0 && !entry.closed;
}

// Makes a tag that none of the recent messages had, because a late echo of theirs must not confirm
// this message.
uint32_t next_tag(RecentTags& sent) {
    thread_local std::mt19937 generator{std::random_device{}()};
    uint32_t tag;
    do {
        tag = generator();
    } while (sent.has(tag));
    sent.add(tag);
    return tag;
}

enum class Echo { kCame, kNone, kStrange };

Echo await_echo(SockEntry& entry, uint32_t tag) {
    const int64_t end = hqtime_now_ms() + kEchoWait;
    while (can_receive(entry, end)) {
        uint32_t echo;
        if (receive(entry, &echo, sizeof echo) != sizeof echo) continue;
        if (echo == tag) return Echo::kCame;
        if (!entry.sent.has(echo)) return Echo::kStrange;
    }
    return Echo::kNone;
}

}  // namespace

int connect_datagrams(SockEntry& entry, const SockAddr& address) {
    if (sendto(entry.sock, kRequest, sizeof kRequest, MSG_NOSIGNAL, raw(address), sizeof address) <
        0) {
        return 0;
    }
    const int64_t end = hqtime_now_ms() + 6000;
    AnswerDatagram answer;
    SockAddr server{};
    for (;;) {
        if (!can_receive(entry, end)) return 0;
        socklen_t size = sizeof server;
        const ssize_t got =
            recvfrom(entry.sock, &answer, sizeof answer, MSG_DONTWAIT, raw(server), &size);
        if (got < 0 && !would_block()) return 0;
        if (got == sizeof answer && memcmp(answer.text, kAnswer, sizeof kAnswer) == 0) break;
    }
    server.sin_port = answer.port;
    entry.peer = server;
    if (connect(entry.sock, raw(server), sizeof server) != 0) return 0;
    if (send(entry.sock, nullptr, 0, MSG_NOSIGNAL) < 0) return 0;
    entry.local_port = bound_port(entry.sock);
    entry.connected = true;
    return 1;
}

SockRef accept_datagrams(SockEntry& listener, uint32_t flags) {
    char request[256];
    SockAddr client{};
    socklen_t size = sizeof client;
    const ssize_t got = recvfrom(listener.sock, request, sizeof request, 0, raw(client), &size);
    if (got < static_cast<ssize_t>(sizeof kRequest) ||
        memcmp(request, kRequest, sizeof kRequest - 1)) {
        return nullptr;
    }
    const int mode = SOCK_CLOEXEC | (flags & 1 ? SOCK_NONBLOCK : 0);
    const int made = socket(AF_INET, SOCK_DGRAM | mode, 0);
    if (made < 0) return nullptr;
    auto entry = std::make_shared<SockEntry>(made, listener.kind);
    const int sock = entry->sock;
    entry->peer = client;
    if (!bind_any(sock, 0)) return nullptr;
    AnswerDatagram answer;
    answer.port = htons(bound_port(sock));
    memcpy(answer.text, kAnswer, sizeof kAnswer);
    if (sendto(sock, &answer, sizeof answer, MSG_NOSIGNAL, raw(client), size) != sizeof answer ||
        sendto(sock, nullptr, 0, MSG_NOSIGNAL, raw(client), size) != 0 ||
        connect(sock, raw(client), size) != 0) {
        return nullptr;
    }
    return entry;
}

int sock_send_mqudp(int sock, const void* data, int length) {
    const SockRef entry = find_socket(sock);
    if (!entry || length < 0 || length > kLongest - int{sizeof(uint32_t)}) return -1;
    const uint32_t tag = next_tag(entry->sent);
    std::vector<char> datagram(sizeof tag + length);
    memcpy(datagram.data(), &tag, sizeof tag);
    if (length > 0) memcpy(datagram.data() + sizeof tag, data, length);

    Echo echo = Echo::kNone;
    for (int tries = kTries; tries > 0 && !entry->closed; --tries) {
        if (send_to(*entry, datagram.data(), datagram.size()) < 0 && would_block()) return -1;
        echo = await_echo(*entry, tag);
        if (echo == Echo::kCame) return 0;
    }
    return echo == Echo::kNone ? -2 : -3;
}

int sock_recv_mqudp(int sock, void* buffer, int size) {
    const SockRef entry = find_socket(sock);
    if (!entry || size < 0) return -1;
    std::vector<char> datagram(sizeof(uint32_t) + std::min(size, kLongest));
    const int64_t end = hqtime_now_ms() + kTries * kEchoWait;
    while (can_receive(*entry, end)) {
        const ssize_t got = receive(*entry, datagram.data(), datagram.size());
        uint32_t tag;
        if (got < static_cast<ssize_t>(sizeof tag)) continue;
        memcpy(&tag, datagram.data(), sizeof tag);
        // Ignores a late echo of our own message. If both ends echoed it, it would go to and fro
        // for ever.
        if (got == sizeof tag && entry->sent.has(tag)) continue;
        send_to(*entry, &tag, sizeof tag);
        // Skips a message that the caller has already. It comes again when our echo was lost, or
        // when the network has doubled it.
        if (entry->received.has(tag)) continue;
        entry->received.add(tag);
        memcpy(buffer, datagram.data() + sizeof tag, got - sizeof tag);
        return static_cast<int>(got - sizeof tag);
    }
    return entry->closed ? -1 : 0;
}

}  // namespace zn
