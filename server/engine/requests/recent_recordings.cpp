#include "server/engine/requests/recent_recordings.h"

#include "common/sync/threads.h"
#include "common/time/clocks.h"
#include "server/engine/context/context.h"
#include "server/engine/recording/engine.h"

namespace zn {

void RecentRecordings::Sync(int64_t may_lack_ms) {
    constexpr int64_t kLeastPauseMs = 200;
    const int64_t wanted = hqtime_now_ms() - may_lack_ms;
    const std::lock_guard guard(lock_);
    if (began_ > wanted || !ctx_.GetDvrEngine()) return;
    if (const int64_t pause = ended_ + kLeastPauseMs - hqtime_now_ms(); pause > 0) {
        thr_sleep_ms(static_cast<uint32_t>(pause));
    }
    began_ = hqtime_now_ms();
    ctx_.GetDvrEngine()->UpdateTableHeader();
    ended_ = hqtime_now_ms();
}

}  // namespace zn
