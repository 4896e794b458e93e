// Tells the event log, the mails and the consoles what keeps the recorder from recording, and when
// that is over.
#pragma once

#include <map>
#include <mutex>
#include <optional>

#include "server/engine/context/store/store_health.h"
#include "server/engine/recording/writing/recordings.h"
#include "server/engine/workers/mail_pause.h"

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

 private:
    bool IsInVain();
    void Mail();

    DvrSvrCtx& context_;
    const Recordings& recordings_;

    std::mutex lock_;  // guards the next
    std::optional<StoreFacts> drives_;

    StoreHealth told_;
    int64_t recorded_ = 0, lost_ = 0;  // at the last look
    int seconds_in_vain_ = 0, seconds_waited_ = 0;
    bool is_mailed_ = true;
    std::map<std::u16string, MailPause> pauses_;  // by the words
};

}  // namespace zn
