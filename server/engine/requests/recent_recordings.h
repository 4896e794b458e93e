// New recordings can be found only when their writers have put them onto the timelines. By
// themselves, writers do that once a minute. This has them do it at once for a console, but not so
// often that recording would suffer.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

namespace zn {

class DvrSvrCtx;

class RecentRecordings {
 public:
    explicit RecentRecordings(DvrSvrCtx& ctx) : ctx_(ctx) {}

    // After SyncAll, everything can be found that was recorded before the call. After SyncRoughly,
    // the last two seconds may be missing.
    void SyncAll() { Sync(0); }
    void SyncRoughly() { Sync(2000); }

 private:
    void Sync(int64_t may_lack_ms);

    DvrSvrCtx& ctx_;
    std::mutex mutex_;  // guards what follows. One sync serves all who wait for it
    std::condition_variable has_ended_;
    bool runs_ = false;
    int64_t began_ = 0, ended_ = 0;  // the last finished sync, by hqtime_now_ms
};

}  // namespace zn
