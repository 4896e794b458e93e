#include "audio/stream/sockets/k_socket_base.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <utility>

#include "common/sync/threads.h"
#include "net/sockets/socket.h"

namespace zn {

CKSocketBase::CKSocketBase() : wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

CKSocketBase::~CKSocketBase() {
    Destroy();
    close(wake_);
}

bool CKSocketBase::start(int sock) {
    sock_ = sock;
    const auto run = [](void* object) -> uint32_t {
        auto& self = *static_cast<CKSocketBase*>(object);
        while (!self.ending_ && self.ThreadRun()) {
        }
        return 0;
    };
    thread_ = thr_create(run, this);
    return thread_ != 0;
}

void CKSocketBase::Destroy() {
    ending_ = true;
    wake();
    if (thread_) thr_wait_close(std::exchange(thread_, 0));
    if (sock_ >= 0) sock_close(sock_);
    sock_ = -1;
}

int CKSocketBase::wait(int events, int ms) {
    if (ending_) return 0;
    pollfd files[] = {{sock_, static_cast<short>(events), 0}, {wake_, POLLIN, 0}};
    if (poll(files, 2, ms) <= 0) return 0;
    eventfd_t count;
    if (files[1].revents) eventfd_read(wake_, &count);
    return files[0].revents;
}

void CKSocketBase::wake() { eventfd_write(wake_, 1); }

}  // namespace zn
