#include "server/engine/recording/upkeep.h"

#include <algorithm>
#include <utility>

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "config/records/system.h"
#include "server/engine/context/context.h"
#include "server/engine/context/server_log.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/scheduling/scheduler.h"
#include "store/recdb/recording/retention.h"

namespace zn {

int64_t retention_period(const cfgSET_SYSTEM& system, utime now) {
    enum Unit { kHours = 1, kDays, kWeeks, kMonths };
    const int count = system.bUseDBAutoDel ? system.uRetentionTime : 0;
    switch (system.uRetentionType) {
        case kHours:
            return count * kHour;
        case kDays:
            return count * kDay;
        case kWeeks:
            return count * 7 * kDay;
        case kMonths:
            return count ? retention_of_months(now, count) : 0;
    }
    return 0;
}

void RetentionWatch::DeleteWhatIsTooOld(ZNBEngine& store, utime now) {
    if (minute_.exchange(now / kMinute) != now / kMinute) store.ApplyRetention(&now);
}

Upkeep::Upkeep(DvrSvrCtx& context, Recordings& recordings, RetentionWatch& retention)
    : context_(context), recordings_(recordings), retention_(retention) {
    for (int i = 0; i < Recordings::kCameras; i++) logged_lost_[i] = recordings.lost(i);
    thread_.Every(kSecond, [this] { Pass(); });
    counter_.Every(kSecond, [this] {
        if (hqtime_now_ms() >= next_lost_log_) LogLostPictures();
    });
}

Upkeep::~Upkeep() {
    thread_.Stop();
    counter_.Stop();
    LogLostPictures();
}

void Upkeep::Pass() {
    // The schedule may have brought pre-alarm recording, or ended it.
    recordings_.UpdateMaxPreRecTime();
    WatchDrives();
    WatchRoom();
    if (const StoreLease store = context_.store().Lease()) {
        utime now;
        getcurutime(&now);
        retention_.DeleteWhatIsTooOld(*store.engine(), now);
    }
    if (recordings_.has_failed() && !std::exchange(asked_for_restart_, true)) AskForRestart();
}

// The store goes on without a drive that fails, and takes it up again, all in silence.
void Upkeep::WatchDrives() {
    const StoreLease store = context_.store().Lease();
    if (!store) return;
    const std::vector<std::u16string> working = store->GetWorkingFolders();
    for (const DB_ALLOC_ITEM& drive : context_.store().GetHddDrives()) {
        const bool fails = drive.in_use && !std::ranges::count(working, storage_path(drive));
        if (failing_[drive.letter] == fails) continue;
        failing_[drive.letter] = fails;
        if (fails) {
            context_.log().WriteLog(kLogCritical, kLogDb,
                                    u"drive %c: is gone or cannot be written.", drive.letter);
        } else if (drive.in_use) {
            context_.log().WriteLog(kLogNormal, kLogDb, u"drive %c: is back.", drive.letter);
        }
    }
}

void Upkeep::WatchRoom() {
    RecordingStore& store = context_.store();
    std::unique_lock guard(store.lock());
    if (!store.engine()) return;
    const bool stopped = store.UpdateFullState() && store.recording_type == kStopWhenFull;
    guard.unlock();
    if (std::exchange(stopped_by_room_, stopped) || !stopped) return;
    context_.log().WriteLog(kLogNormal, kLogDb, u"HDD FULL.");
    store.RunStorageFullAlarmOut(true);
    if (store.mail_when_full) context_.scheduler()->AddMailNotify(kEventStorage, 100);
}

// The first loss is told at once; while it goes on, the sum once a minute.
void Upkeep::LogLostPictures() {
    for (int camera = 0; camera < Recordings::kCameras; camera++) {
        const int64_t lost = recordings_.lost(camera);
        const int64_t more = lost - std::exchange(logged_lost_[camera], lost);
        if (more == 0) continue;
        context_.log().WriteLog(kLogCritical, kLogVideo,
                                u"%I64d captured picture(s) were not recorded.(camera: %d)", more,
                                camera + 1);
        next_lost_log_ = hqtime_now_ms() + kMinute;
    }
}

void Upkeep::AskForRestart() {
    recordings_.ForEach(-1, [](int, CameraRecorder& recorder) { recorder.Close(); });
    context_.clients().SendSysReboot();
    if (thread_.Pause(kSecond)) context_.CallbackFunc();  // the consoles get the notice first
}

}  // namespace zn
