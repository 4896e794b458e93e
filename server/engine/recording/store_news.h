// Tells the event log, the mails and the consoles what keeps the recorder from recording, and when
// that is over.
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

    // How the drives are; the rest of the facts is for Look() to find.
    void Note(StoreFacts drives);
    // Once a second, without a lock of the store: a drive that hangs must not keep it from telling.
    void Look();
    // In which pictures came and none was recorded, since the last that was. For any thread.
    int seconds_in_vain() const { return seconds_in_vain_; }

 private:
    void CountSecondsInVain();

    DvrSvrCtx& context_;
    const Recordings& recordings_;

    std::mutex lock_;  // guards the next
    std::optional<StoreFacts> drives_;

    int64_t recorded_ = 0, lost_ = 0;  // at the last look
    std::u16string working_;           // the drives that did
    int seconds_forgiven_ = 0;         // of those in vain: until the last drive came back
    int seconds_waited_ = 0;
    int seconds_to_mail_ = 0;  // 0: there is nothing to tell
    std::atomic<int> seconds_in_vain_ = 0;
};

}  // namespace zn
