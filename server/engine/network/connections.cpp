#include "server/engine/network/connections.h"

#include <limits.h>
#include <poll.h>
#include <sys/resource.h>

#include <algorithm>
#include <map>
#include <system_error>

#include "common/time/clocks.h"
#include "net/sockets/socket.h"
#include "server/engine/network/connection.h"

namespace zn {
namespace {

constexpr int64_t kLoginMs = 10'000;
constexpr int kMostStrangers = 128;

// Whether enough file numbers are left for recordings. The system gives the lowest free one, so a
// high one means that few are left. None are reserved when the system allows the recorder only few.
bool leaves_reserve(int socket) {
    constexpr rlim_t kForRecordings = 500;
    rlimit limit;
    return getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur < 2 * kForRecordings ||
           static_cast<rlim_t>(socket) < limit.rlim_cur - kForRecordings;
}

// Most connections of a flood have hung up before their turn comes. They are left out, so that a
// console that waits behind them is served sooner.
bool has_hung_up(int socket) {
    pollfd peer{socket, POLLRDHUP, 0};
    return poll(&peer, 1, 0) == 1;
}

// Whether the peer is a stranger: one without a login. A program on this PC is a stranger only if
// the recorder has called it, because it may never answer.
bool is_stranger(const ZnClient& client) {
    return (!client.is_local() || client.is_outgoing()) && !client.control_login &&
           !client.media_login && !client.has_ended();
}

}  // namespace

void Connections::Open() {
    const std::lock_guard guard(lock_);
    open_ = true;
}

void Connections::Close() {
    std::list<Served> ending;
    {
        const std::lock_guard guard(lock_);
        open_ = false;
        ending.swap(served_);
    }
    for (Served& served : ending) served.client->End();
    for (Served& served : ending) served.thread.join();
}

std::shared_ptr<ZnClient> Connections::Add(int socket, bool outgoing) {
    if (!leaves_reserve(socket) || (!outgoing && has_hung_up(socket))) {
        sock_close(socket);
        return nullptr;
    }
    const auto client = std::make_shared<ZnClient>(socket, outgoing);
    const std::lock_guard guard(lock_);
    if (!open_ || client->has_ended()) return nullptr;
    if (is_stranger(*client)) MakeRoomForStranger();
    Served& served = served_.emplace_back();
    served.client = client;
    served.since = hqtime_now_ms();
    try {
        served.thread = std::thread([this, &served] {
            Connection(handler_, served.client).Serve();
            served.done = true;
        });
    } catch (const std::system_error&) {
        served_.pop_back();
        return nullptr;
    }
    return client;
}

// When there are too many strangers, ends the oldest whose login was refused. If there is none, it
// ends the oldest of the PC that has the most strangers, so that a flood from one PC keeps no other
// PC from its login.
void Connections::MakeRoomForStranger() {
    std::map<uint32_t, int> by_address;
    int strangers = 0;
    for (const Served& served : served_) {
        if (!is_stranger(*served.client)) continue;
        ++by_address[served.client->address()];
        ++strangers;
    }
    if (strangers < kMostStrangers) return;
    const auto weight = [&](const Served& served) {
        if (!is_stranger(*served.client)) return 0;
        return served.client->refused ? INT_MAX : by_address[served.client->address()];
    };
    std::ranges::max_element(served_, {}, weight)->client->End();
}

void Connections::Tidy() {
    const int64_t now = hqtime_now_ms();
    const std::lock_guard guard(lock_);
    for (auto served = served_.begin(); served != served_.end();) {
        ZnClient& client = *served->client;
        if (is_stranger(client) && !client.is_outgoing() && now - served->since > kLoginMs) {
            client.End();
        }
        // A connection that only waits for news never notices that its line is lost, and would keep
        // its place from another console.
        if (client.is_line_lost()) client.End();
        if (served->done) {
            served->thread.join();
            served = served_.erase(served);
        } else {
            ++served;
        }
    }
}

}  // namespace zn
