#include "audio/stream/sockets/k_socket_listener.h"

#include <poll.h>

#include "net/sockets/socket.h"

namespace zn {

int CKSocketListener::Create(int port, platform::ObjectHandle event) {
    if (port < 0 || port > UINT16_MAX) return 0;
    const int sock = sock_open(static_cast<uint16_t>(port), kSockTcp, 1);
    if (sock < 0) return 0;
    if (!sock_listen(sock, 0)) {
        sock_close(sock);
        return 0;
    }
    event_ = event;
    return start(sock);
}

int CKSocketListener::GetPort() const { return sock_port(sock()); }

int CKSocketListener::Accept() {
    const int accepted = sock_accept(sock(), 1);
    if (accepted >= 0) wake();
    return accepted;
}

// A waiting connection keeps the socket readable until it is accepted. That may take long when all
// places are taken, or fail when the program has too many files open. So the event is set again
// only after a pause.
int CKSocketListener::ThreadRun() {
    constexpr int kAgainMs = 1000;
    if (wait(POLLIN) & POLLIN) {
        platform::set_event(event_);
        wait(0, kAgainMs);
    }
    return 1;
}

}  // namespace zn
