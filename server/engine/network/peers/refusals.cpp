#include "server/engine/network/peers/refusals.h"

#include <algorithm>

#include "common/time/utime.h"

namespace zn {

int64_t Refusals::Count(uint32_t address, int64_t now_ms) {
    constexpr int kFree = 10;
    constexpr int64_t kFirstDelay = 250, kLongestDelay = 4000, kForgottenAfter = 60'000;
    constexpr size_t kMostPeers = 10'000;

    const std::lock_guard guard(lock_);
    if (peers_.size() >= kMostPeers) {
        std::erase_if(
            peers_, [&](const auto& peer) { return now_ms - peer.second.last > kForgottenAfter; });
        if (peers_.size() >= kMostPeers) peers_.clear();
    }
    Peer& peer = peers_[address];
    if (now_ms - peer.last > kForgottenAfter) peer.refusals = 0;
    peer.last = now_ms;
    const int beyond = std::min(++peer.refusals - kFree, 6);
    return beyond <= 0 ? 0 : std::min(kFirstDelay << (beyond - 1), kLongestDelay);
}

bool Refusals::IsNamed(uint32_t address, int64_t now_ms) {
    constexpr size_t kMostNamed = 99;
    const std::lock_guard guard(lock_);
    if (named_.empty() || now_ms - day_began_ > kDay) {
        named_.clear();
        day_began_ = now_ms;
    }
    if (named_.size() < kMostNamed) named_.insert(address);
    return named_.contains(address);
}

}  // namespace zn
