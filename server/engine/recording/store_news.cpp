#include "server/engine/recording/store_news.h"

#include <utility>

#include "common/time/utime.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/workers/server_workers.h"
#include "store/blockdb/results.h"

namespace zn {

// In seconds.
constexpr int kPatience = 5, kDrivesComeLate = 60;

void StoreNews::Note(StoreFacts drives) {
    const std::lock_guard guard(lock_);
    drives_ = std::move(drives);
}

// Pictures that get lost while others are recorded do not count here: LostPictures tells of them.
void StoreNews::CountSecondsInVain() {
    const Recordings::Tally before = std::exchange(pictures_, recordings_.tally());
    if (pictures_.recorded != before.recorded) {
        seconds_in_vain_ = 0;
    } else if (pictures_.lost != before.lost) {
        seconds_in_vain_++;
    }
}

void StoreNews::Look() {
    CountSecondsInVain();
    std::unique_lock guard(lock_);
    if (!drives_) return;
    StoreFacts facts = *drives_;
    guard.unlock();
    // A wait for the clock is told only when it lasts for some seconds.
    seconds_waited_ = facts.waits_for_clock ? seconds_waited_ + 1 : 0;
    facts.waits_for_clock = seconds_waited_ >= kPatience;
    // When a drive comes back, the seconds in vain until then no longer count, because this drive
    // has refused nothing yet. Otherwise consoles would show the old trouble until the next picture
    // is recorded, and perhaps none is to be recorded now.
    const std::u16string before = std::exchange(working_, facts.working);
    if (facts.working.find_first_not_of(before) != facts.working.npos) seconds_in_vain_ = 0;
    facts.in_vain = seconds_in_vain_ >= kPatience;
    facts.crowded = facts.in_vain && pictures_.refusal == kStoreTooSmall;

    const StoreHealth health = judge(facts);
    if (context_.store().health() != health) {
        const bool works = health.trouble == kNoTrouble;
        context_.log().WriteLog(works ? kLogNormal : kLogCritical, kLogDb, u"%s",
                                works ? kRecordsAgain : health.words);
        context_.store().TellHealth(health);
        // The mail about a drive that is missing while others record waits for a minute, because
        // the system may just mount that drive late, as after each start.
        const bool may_pass = health.trouble == kStillRecording && !facts.failing.empty();
        seconds_to_mail_ = works ? 0 : may_pass ? kDrivesComeLate : 1;
    }
    if (seconds_to_mail_ == 0 || --seconds_to_mail_ > 0) return;
    context_.workers().mail.AddMailEvent({kEventStorage, 100, getcurutime(), health.words});
}

}  // namespace zn
