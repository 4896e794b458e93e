#include "services/time/trusted_clock.h"

#include <sys/timex.h>
#include <time.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "common/time/utime.h"

namespace zn {

constexpr int64_t kDoubtful = kHour;

TrustedClock::TrustedClock(Machine machine)
    : machine_(std::move(machine)),
      was_synchronised_(machine_.is_synchronised()),
      start_(machine_.time() - machine_.steady()),
      earliest_start_(start_),
      sure_start_(start_) {}

utime TrustedClock::Now() {
    constexpr int64_t kMustStandFor = 5 * kMinute;
    const std::lock_guard guard(lock_);
    // Calls is_synchronised() before time(), because a time server may set the clock between the
    // two. Then this call doubts the new time, and the next one learns that a server has set it,
    // and believes it. In the other order, this call would learn of the server but read the old
    // time, and the next ones would doubt the new time for five minutes.
    const bool is_first_set = !was_synchronised_ && machine_.is_synchronised();
    was_synchronised_ |= is_first_set;
    const int64_t steady = machine_.steady();
    const utime start = machine_.time() - steady;
    const int64_t jump = start - start_;
    if (jump <= kDoubtful) {
        if (std::exchange(doubted_jump_, 0)) report_ = {News::kCameBack};
        start_ = start;
    } else if (is_first_set) {
        Follow(start, steady);
        report_ = {News::kFirstSet, jump};
    } else if (!doubted_jump_ || std::abs(jump - doubted_jump_) > kDoubtful) {
        doubted_jump_ = jump;
        doubted_since_ = steady;
        report_ = {News::kJumped, jump};
    } else if (steady - doubted_since_ >= kMustStandFor) {
        Follow(start, steady);
        report_ = {News::kBelieved, jump};
    }
    return start_ + steady;
}

void TrustedClock::Believe() {
    const std::lock_guard guard(lock_);
    const int64_t steady = machine_.steady();
    Follow(machine_.time() - steady, steady);
}

void TrustedClock::Follow(utime start, int64_t steady) {
    if (start - start_ > kDoubtful) {
        if (steady >= is_sure_from_) sure_start_ = std::max(sure_start_, start_);
        is_sure_from_ = steady + kDay;
    }
    start_ = start;
    doubted_jump_ = 0;
}

int64_t TrustedClock::DoubtedJump() {
    const std::lock_guard guard(lock_);
    return doubted_jump_;
}

utime TrustedClock::SureTime() {
    const utime now = Now();
    const std::lock_guard guard(lock_);
    const int64_t steady = machine_.steady();
    return steady >= is_sure_from_ ? now : std::min(now, sure_start_ + steady);
}

void TrustedClock::DoubtFor(int64_t ms) {
    const std::lock_guard guard(lock_);
    is_sure_from_ = std::max(is_sure_from_, machine_.steady() + ms);
}

void TrustedClock::NotePast(utime recorded) {
    const std::lock_guard guard(lock_);
    sure_start_ = recorded - machine_.steady();
    earliest_start_ = std::min(earliest_start_, sure_start_);
}

bool TrustedClock::IsCredible(utime answer) {
    constexpr int64_t kMostBack = kDay, kMostAhead = 3650 * kDay;
    const std::lock_guard guard(lock_);
    const utime known = earliest_start_ + machine_.steady();
    const auto [earlier, later] = std::minmax({machine_.time(), known});
    return answer >= earlier - kMostBack && answer <= later + kMostAhead;
}

TrustedClock::Report TrustedClock::TakeReport() {
    const std::lock_guard guard(lock_);
    return std::exchange(report_, {});
}

TrustedClock& trusted_clock() {
    static TrustedClock clock({.is_synchronised =
                                   [] {
                                       timex state{};
                                       return adjtimex(&state) != TIME_ERROR;
                                   },
                               .time = [] { return getcurutime(); },
                               .steady =
                                   [] {
                                       timespec now;
                                       clock_gettime(CLOCK_BOOTTIME, &now);
                                       return now.tv_sec * kSecond + now.tv_nsec / 1'000'000;
                                   }});
    return clock;
}

utime trusted_now() { return trusted_clock().Now(); }

}  // namespace zn
