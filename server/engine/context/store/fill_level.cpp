// How full the store is, and who is told of it.
#include <algorithm>

#include "common/time/utime.h"
#include "config/records/system.h"
#include "platform/disks/drives.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/scheduling/scheduler.h"
#include "services/packets/packet.h"
#include "store/blockdb/core/space_watch.h"

namespace zn {

std::optional<StoreFigures> RecordingStore::GetDBAllocedInfo() {
    // The store may fill its drives until only kSpaceLowMark is free, whatever size was allotted to
    // it there. Drives are asked before the lock is taken: one that is slow to answer must not hold
    // up recording on the others.
    uint64_t free = 0;
    for (const DB_ALLOC_ITEM& drive : GetHddDrives()) {
        const auto space = drive.in_use ? platform::drive_space(drive.letter) : std::nullopt;
        if (space && space->free > kSpaceLowMark) free += space->free - kSpaceLowMark;
    }
    std::lock_guard guard(lock_);
    const char16_t* current = GetFirstStgPath(engine_);
    if (!current) return std::nullopt;
    int64_t used = 0, events = 0;
    engine_->GetUsedSize(used, events);
    StoreFigures figures{current[0], uint64_t(used), uint64_t(used), uint64_t(events)};
    if (engine_->GetBusyStorageIndex() >= 0) figures.total += free;
    return figures;
}

bool RecordingStore::UpdateFullState() {
    works_ = engine_ && std::ranges::any_of(engine_->GetStorageFolders(), [&](const auto& folder) {
                 return engine_->GetStorageState(folder) == StorageState::kWorks;
             });
    full_ = works_ && engine_->GetBusyStorageIndex() < 0;
    SetDbOverwrited(engine_ && engine_->IsOverwriting());
    return full_;
}

void RecordingStore::SetDbOverwrited(bool overwriting) {
    if (overwriting_.exchange(overwriting) == overwriting) return;
    context_.log().WriteLog(kLogNormal, kLogDb,
                            overwriting ? u"start DB overwrite." : u"stop DB overwrite.");
    context_.clients().SendDbOverwrited(overwriting);
}

StoreHealth RecordingStore::health() const {
    const CsGuard guard(small_lock_);
    return health_;
}

void RecordingStore::TellHealth(const StoreHealth& health) {
    {
        const CsGuard guard(small_lock_);
        health_ = health;
    }
    context_.clients().Notify(kAskDbStatus, make_packet(kNotifyStoreHealth, write_body(health)));
}

void RecordingStore::SendDbStgInfo(const StoreFigures& figures) {
    constexpr int kAlmostFull = 91;
    context_.clients().SendDbStatus(figures.drive, figures.total, figures.used, figures.events);
    if (!works_) return;  // no drive works, so nobody knows how full they are
    // Without room for the first recording, the store is full, too.
    const int percent = figures.total ? figures.used * 100 / figures.total : 100;
    const int before = percent_used_.exchange(percent);
    if (percent < kAlmostFull) {
        RunStorageFullAlarmOut(false);
    } else if (before < kAlmostFull) {
        RunStorageFullAlarmOut(true);
        // Drives on which old recordings make room for new ones are full at each start: that is no
        // news.
        const bool is_news = before >= 0 || recording_type == kStopWhenFull;
        if (is_news && mail_when_full && context_.scheduler()) {
            context_.scheduler()->AddMailNotify(kEventStorage, percent);
        }
        if (percent < 100) context_.log().WriteLog(kLogNormal, kLogDb, u"HDD is almost full.");
    }
}

void RecordingStore::RunStorageFullAlarmOut(bool on) {
    SchdStatus1* scheduler = context_.scheduler();
    if (!scheduler) return;
    const auto system = context_.settings().Get<cfgSET_SYSTEM>();
    const bool stops = system->uDbWriteType == kStopWhenFull;
    const int64_t duration = system->uDwellTime * kSecond;
    if (on && stops && system->bUseAlarmOut) {
        scheduler->SetAlarmOutSts(kEventStorage, system->aiAlarmOutId, duration, 1, 1);
        scheduler->SetStgFullBeep(1);
    } else if (!on && !stops && scheduler->GetStgFullBeep()) {
        const int output = scheduler->GetStgFullAlarmOutNum();
        if (output >= 0) scheduler->SetAlarmOutSts(kEventStorage, output, duration, 1, 0);
    }
}

}  // namespace zn
