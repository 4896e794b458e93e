// Tells the event log, the mails and the consoles what keeps the recorder from recording. The log
// and the consoles also hear when that is over.
#pragma once

#include <atomic>
#include <mutex>
#include <optional>

#include "server/engine/context/store/store_health.h"
#include "server/engine/recording/writing/recordings.h"

namespace zn {

class DvrSvrCtx;

class StoreNews {
 public:
    StoreNews(DvrSvrCtx& context, const Recordings& recordings)
        : context_(context), recordings_(recordings) {}

    // Takes what is known of the drives and the clock. Look() finds out the other facts.
    void Note(StoreFacts drives);
    // Call it once a second, and without a lock of the store: a drive that hangs must not keep it
    // from telling.
    void Look();
    // The number of seconds, since the last recorded picture, during which pictures got lost. Any
    // thread may ask.
    int seconds_in_vain() const { return seconds_in_vain_; }

 private:
    void CountSecondsInVain();

    DvrSvrCtx& context_;
    const Recordings& recordings_;

    std::mutex lock_;  // guards drives_
    std::optional<StoreFacts> drives_;

    int64_t recorded_ = 0, lost_ = 0;  // at the last look
    std::u16string working_;           // the drives that worked at the last look
    // How many of seconds_in_vain_ no longer count, because a drive has come back since.
    int seconds_forgiven_ = 0;
    int seconds_waited_ = 0;
    int seconds_to_mail_ = 0;  // 0: no mail is due
    std::atomic<int> seconds_in_vain_ = 0;
};

}  // namespace zn
