#include "server/engine/network/caller.h"

#include <algorithm>

#include "net/sockets/address.h"
#include "server/engine/network/connections.h"
#include "server/engine/network/peers/client.h"

namespace zn {

Caller::~Caller() {
    worker_.Stop();
    for (const Call& call : calls_) sock_close(call.socket);
}

void Caller::Send(const std::u16string& host, uint16_t port, Notice notice) {
    if (!worker_.Post([=, this] { Add(host, port, notice); })) tell_unreached_(host);
}

void Caller::Add(const std::u16string& host, uint16_t port, Notice notice) {
    auto call = std::ranges::find_if(
        calls_, [&](const Call& other) { return other.host == host && other.port == port; });
    if (call == calls_.end()) {
        if (calls_.size() >= kMostWaiting) {
            tell_unreached_(host);
            return FollowSoon();
        }
        auto answer = platform::ask_for_host(sock_host_of(host.c_str()), AF_INET);
        call = calls_.insert(call, Call{host, port, {}, std::move(answer)});
    }
    call->notices.push_back(std::move(notice));
    FollowSoon();
}

// Post fails when the worker's queue is full. But then the queue holds calls of Add, and each of
// them calls this again.
void Caller::FollowSoon() {
    if (!following_ && !calls_.empty()) following_ = worker_.Post([this] { Follow(); });
}

void Caller::Follow() {
    constexpr int64_t kFollowMs = 50;  // new notices wait this long at most
    std::erase_if(calls_, [this](Call& call) { return IsOver(call); });
    SockSet connected;
    for (const Call& call : calls_)
        if (call.socket >= 0) connected.add(call.socket);
    if (!calls_.empty()) sock_select(nullptr, &connected, nullptr, kFollowMs);
    following_ = false;
    FollowSoon();
}

bool Caller::IsOver(Call& call) {
    enum { kUnderWay, kConnected };
    if (call.socket < 0) {
        if (call.answer.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            return false;
        return Connect(call);
    }
    const int state = sock_async_stat(call.socket);
    if (state == kUnderWay) return false;
    if (state != kConnected) {
        sock_close(call.socket);
        tell_unreached_(call.host);
    } else if (const auto client = connections_.Add(call.socket, true)) {
        for (const Notice& notice : call.notices) client->Push(notice.packet(call.address));
    } else {
        tell_unreached_(call.host);
    }
    return true;
}

// True when there is no connection to wait for.
bool Caller::Connect(Call& call) {
    constexpr int64_t kConnectMs = 8000;
    if (const auto found = call.answer.get().addresses) {
        SockAddr peer = *reinterpret_cast<const SockAddr*>(found->ai_addr);
        call.address = get_sock_addr_uint(peer);
        std::erase_if(call.notices,
                      [&](const Notice& notice) { return notice.tell_connected(call.address); });
        if (call.notices.empty()) return true;
        sock_setport(peer, call.port);
        call.socket = sock_open(0, kSockTcp, 0);
        if (call.socket >= 0 && sock_connect_async(call.socket, peer, kConnectMs)) return false;
        sock_close(call.socket);
    }
    tell_unreached_(call.host);
    return true;
}

}  // namespace zn
