// What is being recorded can be found only when the writers have told the timelines, which they do
// by themselves once a minute. This has them do it for a console, and keeps consoles from doing it
// so often that recording would suffer.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace zn {

class DvrSvrCtx;

class RecentRecordings {
 public:
    explicit RecentRecordings(DvrSvrCtx& ctx) : ctx_(ctx) {}

    // Afterwards all can be found that was recorded before the call; or all but its last seconds.
    void SyncAll() { Sync(0); }
    void SyncRoughly() { Sync(2000); }

 private:
    void Sync(int64_t may_lack_ms);

    DvrSvrCtx& ctx_;
    std::mutex mutex_;  // guards what follows. One sync serves all who wait for it
    std::condition_variable has_ended_;
    bool runs_ = false;
    int64_t began_ = 0, ended_ = 0;  // the last one that has ended, by hqtime_now_ms
};

}  // namespace zn
