#include "server/engine/network/listener.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <utility>

#include "common/sync/threads.h"
#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "net/sockets/socket.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/open_files.h"
#include "server/engine/network/peers/client_list.h"
#include "services/identity/server_info.h"
#include "services/packets/notification_bodies.h"

namespace zn {
namespace {

constexpr int kPassMs = 500, kPauseMs = 100;
constexpr uint32_t kNonBlocking = 1;

void limit_bandwidth(uint32_t setting) {
    constexpr uint32_t kNoLimit = 1'000'000;
    sock_set_max_bandwidth(setting < kNoLimit ? static_cast<int>(setting) : 0);
}

}  // namespace

bool is_free(uint16_t port) {
    const int socket = sock_open(port, kSockTcp, 0);
    sock_close(socket);
    return socket >= 0;
}

DvrSvrHandler::DvrSvrHandler(DvrSvrCtx& ctx)
    : ctx_(ctx), wake_(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

DvrSvrHandler::~DvrSvrHandler() { close(wake_); }

uint16_t DvrSvrHandler::port() const { return ctx_.network().port; }

int DvrSvrHandler::Start() {
    if (thread_) return 1;
    stop_ = false;
    bandwidth_ = ctx_.network().bandwidth;
    limit_bandwidth(bandwidth_);
    wanted_port_ = ctx_.network().wanted_port;
    if (!Listen(wanted_port_)) ListenElsewhere();
    thread_.emplace(
        [](void* self) -> uint32_t {
            static_cast<DvrSvrHandler*>(self)->ListenProc();
            return 0;
        },
        this);
    return 1;
}

void DvrSvrHandler::Stop() {
    if (!thread_) return;
    stop_ = true;
    eventfd_write(wake_, 1);
    thread_.reset();
    eventfd_t woken;
    eventfd_read(wake_, &woken);
    EndServerListenPort();
    sock_close(std::exchange(socket_, -1));
    ctx_.log().WriteLog(kLogNormal, kLogNetwork, u"socket port listen stopped.");
}

// The old port stays open until the new one is: otherwise nobody could correct a wrong setting.
bool DvrSvrHandler::Listen(uint16_t port) {
    const int socket = sock_open(port, kSockTcp, kNonBlocking);
    if (socket < 0 || !sock_listen(socket, 0)) {
        sock_close(socket);
        return false;
    }
    const uint16_t now = sock_port(socket), before = ctx_.network().port.exchange(now);
    published_ = ctx_.Publish();
    if (now != before) ctx_.clients().SendNetInfoChange({kNetPortChanged, before, now, {}, {}});
    ctx_.log().WriteLog(kLogNormal, kLogNetwork,
                        socket_ < 0 ? u"socket port listen started."
                                    : u"socket port is changed(%d). listen restarted.",
                        now);
    sock_close(std::exchange(socket_, socket));
    return true;
}

// Takes any free port while the wanted one cannot be opened, so that this PC's consoles can
// connect.
void DvrSvrHandler::ListenElsewhere() {
    taken_at_ = hqtime_now_ms();
    const bool out_of_files = is_out_of_files();
    const bool listens = Listen(0);
    ctx_.log().WriteLog(
        kLogCritical, kLogNetwork, u"port %d cannot be opened: %s. until then %s.", wanted_port_,
        out_of_files ? u"the system gives the recorder no more open files. raise its limit (ulimit "
                       u"-n)"
                     : u"another program has it. the recorder takes it as soon as it is free",
        listens ? platform::format(u"other PCs do not find the recorder, and the consoles of this "
                                   u"PC use port %d",
                                   port())
                : u"no console can connect");
}

void DvrSvrHandler::ListenProc() {
    while (!stop_) {
        SockSet readable;
        if (socket_ >= 0) readable.add(socket_);
        readable.add(wake_);
        sock_select(&readable, nullptr, nullptr, kPassMs);
        if (socket_ >= 0 && readable.has(socket_)) {
            if (const int accepted = sock_accept(socket_, kNonBlocking); accepted >= 0) {
                OnAccept(accepted);
            } else {  // with no descriptor free, this loop would never rest
                thr_sleep_ms(kPauseMs);
            }
        }
        FollowSettings();
        OnPass();
    }
}

void DvrSvrHandler::FollowSettings() {
    if (const uint32_t bandwidth = ctx_.network().bandwidth; bandwidth != bandwidth_) {
        bandwidth_ = bandwidth;
        limit_bandwidth(bandwidth);
    }
    const uint16_t port = ctx_.network().wanted_port;
    if (std::exchange(wanted_port_, port) != port) {
        Listen(port);
    } else if (socket_ < 0 || ctx_.network().port != port) {
        TryAgain();
    }
    if (socket_ >= 0 && !published_) published_ = ctx_.Publish();
}

// Takes the wanted port only when it has been free for a while: another recorder that only restarts
// must find its port again.
void DvrSvrHandler::TryAgain() {
    constexpr int64_t kFreeForGood = 15 * kSecond;
    const int64_t now = hqtime_now_ms();
    if (!is_free(wanted_port_)) {
        taken_at_ = now;
        if (socket_ < 0) Listen(0);
    } else if (now - taken_at_ >= kFreeForGood && !Listen(wanted_port_)) {
        taken_at_ = now;
    }
}

}  // namespace zn
