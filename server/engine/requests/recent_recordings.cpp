#include "server/engine/requests/recent_recordings.h"

#include "common/sync/threads.h"
#include "common/time/clocks.h"
#include "server/engine/context/context.h"
#include "server/engine/recording/engine.h"

namespace zn {

void RecentRecordings::Sync(int64_t may_lack_ms) {
    constexpr int64_t kLeastPauseMs = 200;
    const int64_t wanted = hqtime_now_ms() - may_lack_ms;
    std::unique_lock lock(mutex_);
    has_ended_.wait(lock, [&] { return began_ > wanted || !runs_; });
    if (began_ > wanted || !ctx_.GetDvrEngine()) return;
    runs_ = true;
    const int64_t pause = ended_ + kLeastPauseMs - hqtime_now_ms();
    lock.unlock();
    if (pause > 0) thr_sleep_ms(static_cast<uint32_t>(pause));
    const int64_t began = hqtime_now_ms();
    ctx_.GetDvrEngine()->UpdateTableHeader();
    lock.lock();
    began_ = began;
    ended_ = hqtime_now_ms();
    runs_ = false;
    has_ended_.notify_all();
}

}  // namespace zn
