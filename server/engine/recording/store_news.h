// Tells the event log, the mails and the consoles what keeps the recorder from recording. The log
// and the consoles also hear when that is over.
#pragma once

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

 private:
    void CountSecondsInVain();

    DvrSvrCtx& context_;
    const Recordings& recordings_;

    std::mutex lock_;  // guards drives_
    std::optional<StoreFacts> drives_;

    Recordings::Tally pictures_;  // at the last look
    std::u16string working_;      // the drives that worked at the last look
    int seconds_in_vain_ = 0;     // in which pictures got lost, and since which none was recorded
    int seconds_waited_ = 0;
    int seconds_to_mail_ = 0;  // 0: no mail is due
};

}  // namespace zn
