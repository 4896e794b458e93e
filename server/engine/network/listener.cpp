#include "server/engine/network/listener.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <utility>

#include "common/sync/threads.h"
#include "net/sockets/socket.h"
#include "platform/kernel/make_thread.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/open_files.h"

namespace zn {
namespace {

constexpr int kPassMs = 500, kPauseMs = 100;
constexpr uint32_t kNonBlocking = 1;

void limit_bandwidth(uint32_t setting) {
    constexpr uint32_t kNoLimit = 1'000'000;
    sock_set_max_bandwidth(setting < kNoLimit ? static_cast<int>(setting) : 0);
}

}  // namespace

DvrSvrHandler::DvrSvrHandler(DvrSvrCtx& ctx)
    : ctx_(ctx), wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

DvrSvrHandler::~DvrSvrHandler() { close(wake_); }

int DvrSvrHandler::Start() {
    if (thread_.joinable()) return 1;
    wanted_port_ = ctx_.network().port;
    socket_ = Listen(wanted_port_);
    if (socket_ < 0) {
        ctx_.log().NoteFailure(platform::format(
            is_out_of_files() ? u"Port %d cannot be opened: the system gives the recorder no more "
                                u"open files. Raise its limit (ulimit -n)."
                              : u"Port %d cannot be opened: another program may be using it.",
            wanted_port_));
        return 0;
    }
    bandwidth_ = ctx_.network().bandwidth;
    limit_bandwidth(bandwidth_);
    stop_ = false;
    thread_ = platform::wait_for_thread([this] { ListenProc(); });
    ctx_.log().WriteLog(kLogNormal, kLogNetwork, u"socket port listen started.");
    return 1;
}

void DvrSvrHandler::Stop() {
    stop_ = true;
    eventfd_write(wake_, 1);
    if (thread_.joinable()) thread_.join();
    eventfd_t woken;
    eventfd_read(wake_, &woken);
}

// The socket, or -1.
int DvrSvrHandler::Listen(uint16_t port) {
    const int socket = sock_open(port, kSockTcp, kNonBlocking);
    if (socket >= 0 && sock_listen(socket, 0)) {
        port_ = sock_port(socket);
        return socket;
    }
    sock_close(socket);
    ctx_.log().WriteLog(kLogCritical, kLogNetwork, u"socket port listen failed.");
    return -1;
}

void DvrSvrHandler::ListenProc() {
    while (!stop_) {
        SockSet readable;
        readable.add(socket_);
        readable.add(wake_);
        sock_select(&readable, nullptr, nullptr, kPassMs);
        if (readable.has(socket_)) {
            if (const int accepted = sock_accept(socket_, kNonBlocking); accepted >= 0) {
                OnAccept(accepted);
            } else {  // out of descriptors, the port would be ready again at once
                thr_sleep_ms(kPauseMs);
            }
        }
        FollowSettings();
        OnPass();
    }
    sock_close(socket_);
    ctx_.log().WriteLog(kLogNormal, kLogNetwork, u"socket port listen stopped.");
}

void DvrSvrHandler::FollowSettings() {
    if (const uint32_t bandwidth = ctx_.network().bandwidth; bandwidth != bandwidth_) {
        bandwidth_ = bandwidth;
        limit_bandwidth(bandwidth);
    }
    const uint16_t port = ctx_.network().port;
    if (std::exchange(wanted_port_, port) == port || port == port_) return;
    // The old port stays when the new one is taken: else nobody could put the setting right.
    const int socket = Listen(port);
    if (socket < 0) return;
    sock_close(std::exchange(socket_, socket));
    ctx_.log().WriteLog(kLogNormal, kLogNetwork, u"socket port is changed(%d). listen restarted.",
                        port);
}

}  // namespace zn
