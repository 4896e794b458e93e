#include "server/engine/network/peers/refusals.h"

#include <algorithm>

#include "common/time/utime.h"
#include "server/engine/context/log/log_repeats.h"

namespace zn {
namespace {

// Each address has three places for its logins. Returns how many ms a login keeps its place,
// before another can have it. The first ten refusals cost nothing. After them, logins must wait for
// a place, which makes guessing passwords slow.
int64_t pause_after(int refusals) {
    constexpr int kFree = 10;
    constexpr int64_t kFirst = 250, kLongest = 4000;
    const int beyond = std::min(refusals - kFree, 6);
    return beyond <= 0 ? 0 : std::min(kFirst << (beyond - 1), kLongest);
}

}  // namespace

std::optional<int64_t> Refusals::TakePlace(uint32_t address, int64_t now_ms) {
    constexpr int64_t kForgottenAfter = 60'000;
    constexpr int64_t kLongestWait = 6000;  // consoles have 8 seconds of patience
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
    int64_t& free = *std::ranges::min_element(peer.places_free);
    const int64_t turn = std::max(free, now_ms);
    if (turn - now_ms > kLongestWait) return {};
    free = turn + pause_after(++peer.refusals);
    return turn - now_ms;
}

void Refusals::Accept(uint32_t address) {
    const std::lock_guard guard(lock_);
    const auto peer = peers_.find(address);
    if (peer != peers_.end() && peer->second.refusals > 0) --peer->second.refusals;
}

bool Refusals::IsTold(const std::u16string& text, int64_t now_ms) {
    // The log can sum up the repeats of kMostRecent different texts. Half of them are left for
    // texts that do not come from here.
    constexpr size_t kMostTold = LogRepeats::kMostRecent / 2;
    const std::lock_guard guard(lock_);
    if (told_.empty() || now_ms - day_began_ > kDay) {
        told_.clear();
        day_began_ = now_ms;
    }
    if (told_.size() < kMostTold) told_.insert(text);
    return told_.contains(text);
}

}  // namespace zn
