#include "server/engine/context/trusted_clock.h"

#include <time.h>

#include <cstdlib>
#include <utility>

#include "common/time/utime.h"

namespace zn {

TrustedClock::TrustedClock(Machine machine)
    : machine_(std::move(machine)), start_(machine_.time() - machine_.steady()) {}

utime TrustedClock::Now() {
    constexpr int64_t kDoubtful = kHour, kMustStandFor = 5 * kMinute;
    const std::lock_guard guard(lock_);
    const int64_t steady = machine_.steady();
    const utime start = machine_.time() - steady;
    const int64_t jump = start - start_;
    if (jump <= kDoubtful) {
        if (std::exchange(doubted_jump_, 0)) report_ = {News::kCameBack};
        start_ = start;
    } else if (!doubted_jump_ || std::abs(jump - doubted_jump_) > kDoubtful) {
        doubted_jump_ = jump;
        doubted_since_ = steady;
        report_ = {News::kJumped, jump};
    } else if (steady - doubted_since_ >= kMustStandFor) {
        doubted_jump_ = 0;
        start_ = start;
        report_ = {News::kBelieved, jump};
    }
    return start_ + steady;
}

void TrustedClock::Believe() {
    const std::lock_guard guard(lock_);
    start_ = machine_.time() - machine_.steady();
    doubted_jump_ = 0;
}

TrustedClock::Report TrustedClock::TakeReport() {
    const std::lock_guard guard(lock_);
    return std::exchange(report_, {});
}

TrustedClock& trusted_clock() {
    static TrustedClock clock({.time =
                                   [] {
                                       utime now = 0;
                                       getcurutime(&now);
                                       return now;
                                   },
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
