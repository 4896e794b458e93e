#include "audio/stream/sockets/k_socket_stream.h"

#include <poll.h>

#include "audio/stream/sockets/k_socket_listener.h"
#include "net/sockets/address.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr int kGone = POLLRDHUP | POLLHUP | POLLERR;

// Small, because the system would otherwise keep an hour of speech for a peer who does not read.
constexpr int kSendBuffer = 32 * 1024;

}  // namespace

int CKSocketStream::Create(CKSocketListener& listener, int unit_bytes) {
    return begin(listener.Accept(), unit_bytes);
}

int CKSocketStream::Create(const std::string& host, int port, int unit_bytes) {
    if (port <= 0 || port > UINT16_MAX) return 0;
    const int sock = sock_open(0, kSockTcp, 0);
    if (sock_connect(sock, platform::to_utf16(host).c_str(), static_cast<uint16_t>(port)) &&
        sock_set_nonblock(sock, 1)) {
        return begin(sock, unit_bytes);
    }
    sock_close(sock);
    return 0;
}

int CKSocketStream::begin(int sock, int unit_bytes) {
    if (sock < 0) return 0;
    SockAddr address;
    char16_t name[16] = {};
    if (sock_peer(sock, address)) sock_addr_to_str(address, name);
    peer_ = platform::to_utf8(name);
    setsockopt(sock, SOL_SOCKET, SO_SNDBUF, &kSendBuffer, sizeof kSendBuffer);
    unit_bytes_ = unit_bytes;
    return start(sock);
}

int CKSocketStream::SendData(const void* unit) {
    // When a peer vanishes without closing the connection, only sock_send notices it. So it is
    // called again after this time.
    constexpr int kAgainMs = 10'000;
    const char* data = static_cast<const char*>(unit);
    for (int left = unit_bytes_; left > 0;) {
        const int sent = sock_send(sock(), data, left);
        if (sent < 0 || is_ending()) return 0;
        if (sent == 0 && wait(POLLOUT | POLLRDHUP, kAgainMs) & kGone) return 0;
        data += sent;
        left -= sent;
    }
    return 1;
}

int CKSocketStream::ReceiveData(void* unit) {
    char* data = static_cast<char*>(unit);
    for (int left = unit_bytes_; left > 0;) {
        if (is_ending()) return 0;
        if (!wait(POLLIN)) continue;
        const int got = sock_recv(sock(), data, left);
        if (got < 0) return 0;
        data += got;
        left -= got;
    }
    return 1;
}

// Leaves unread what the peer sends meanwhile. He can send no more once that fills the sockets'
// buffers.
bool CKSocketStream::wait_for_work() { return !(wait(POLLRDHUP) & kGone); }

}  // namespace zn
