#include "net/sockets/socket_table.h"

#include <errno.h>
#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <mutex>
#include <unordered_map>

#include "common/time/clocks.h"

namespace zn {
namespace {

// A part of the table with its own lock, so that threads that work on different sockets rarely wait
// for each other.
struct Part {
    std::mutex mutex;  // guards the map; never held during a call on a socket
    std::unordered_map<int, SockRef> entries;
};

Part& part_of(int sock) {
    // Never deleted, because sockets are still closed while the program ends.
    static Part* const all = new Part[64];
    return all[sock & 63];
}

// Moves the socket to the next number in turn. The system would give a closed number to the next
// socket, and a thread that does not know yet that its own was closed would read somebody else's
// connection.
int renumber(int made) {
    constexpr int kFirst = 100, kLast = 10'000;
    static std::atomic<int> next = kFirst;
    int number = fcntl(made, F_DUPFD_CLOEXEC, next.load());
    if (number < 0) number = fcntl(made, F_DUPFD_CLOEXEC, kFirst);
    if (number < 0) return made;
    next = number < kLast ? number + 1 : kFirst;
    close(made);
    return number;
}

}  // namespace

SockEntry::SockEntry(int made, uint32_t kind) : sock(renumber(made)), kind(kind) {}

SockEntry::~SockEntry() { close(sock); }

SockRef find_socket(int sock) {
    Part& part = part_of(sock);
    const std::lock_guard guard(part.mutex);
    const auto found = part.entries.find(sock);
    return found == part.entries.end() ? nullptr : found->second;
}

void add_socket(SockRef entry) {
    Part& part = part_of(entry->sock);
    const std::lock_guard guard(part.mutex);
    part.entries[entry->sock] = std::move(entry);
}

SockRef take_socket(int sock) {
    Part& part = part_of(sock);
    const std::lock_guard guard(part.mutex);
    const auto found = part.entries.find(sock);
    if (found == part.entries.end()) return nullptr;
    SockRef entry = std::move(found->second);
    part.entries.erase(found);
    return entry;
}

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

int wait_socket(int sock, short events, int64_t ms) {
    const int64_t end = hqtime_now_ms() + ms;
    for (;;) {
        pollfd item{sock, events, 0};
        const int found = poll(&item, 1, static_cast<int>(std::min<int64_t>(ms, INT32_MAX)));
        if (found >= 0 || errno != EINTR) return found;
        if (ms > 0) ms = std::max<int64_t>(0, end - hqtime_now_ms());
    }
}

bool would_block() { return errno == EAGAIN || errno == EWOULDBLOCK; }

uint16_t bound_port(int sock) {
    SockAddr address{};
    socklen_t size = sizeof address;
    if (getsockname(sock, reinterpret_cast<sockaddr*>(&address), &size) != 0) return 0;
    return ntohs(address.sin_port);
}

}  // namespace zn
