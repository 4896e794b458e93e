#include "server/engine/recording/upkeep.h"

#include <algorithm>
#include <utility>

#include "common/time/time_format.h"
#include "common/time/utime.h"
#include "config/records/system.h"
#include "platform/disks/drives.h"
#include "platform/disks/room/space.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/open_files.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/scheduling/scheduler.h"
#include "services/time/trusted_clock.h"
#include "store/blockdb/files/paths.h"
#include "store/recdb/queries/timeline_queries.h"
#include "store/recdb/recording/retention.h"
#include "store/recdb/recording/writer.h"

namespace zn {

constexpr uint64_t kSystemNeeds = 4 << 20;  // for settings, lists and the log

int64_t retention_period(const cfgSET_SYSTEM& system, utime now) {
    const int count = system.bUseDBAutoDel ? system.uRetentionTime : 0;
    switch (system.uRetentionType) {
        case kKeepHours:
            return count * kHour;
        case kKeepDays:
            return count * kDay;
        case kKeepWeeks:
            return count * 7 * kDay;
        case kKeepMonths:
            return count ? retention_of_months(now, count) : 0;
    }
    return 0;
}

// For the log: what is on a drive that is back. It may be another disk than the one that went.
static std::u16string what_it_holds(const std::u16string& storage) {
    constexpr utime kJustBegun = 10 * kSecond;
    utime first = 0, last = 0, now = 0;
    GetRecordedPeriod(storage.c_str(), first, last);
    getcurutime(&now);
    if (!last || first > now - kJustBegun) return u"it holds no earlier recordings.";
    return platform::format(u"its recordings begin at %s.", time_as(first, u"YYYY/MM/DD HH:mm"));
}

void RetentionWatch::DeleteWhatIsTooOld(ZNBEngine& store, utime now) {
    if (minute_.exchange(now / kMinute) != now / kMinute) store.ApplyRetention(&now);
}

bool RestartOnce::IsDue(const Recordings::Tally& pictures,
                        const std::function<bool()>& any_drive_works) {
    constexpr int kPatience = 15;
    const Recordings::Tally before = std::exchange(pictures_, pictures);
    if (pictures.recorded != before.recorded) {
        seconds_ = 0;
        if (restarted_ && fs_del_file(kNote)) restarted_ = false;
        return false;
    }
    // A restart may help when the store fails to write, but not when its drives are too small or
    // this PC is too slow.
    const bool may_help = pictures.refusal != kStoreOk && pictures.refusal != kStoreTooSmall;
    if (pictures.lost == before.lost || !may_help || restarted_) return false;
    seconds_ = any_drive_works() ? seconds_ + 1 : 0;
    if (seconds_ < kPatience) return false;
    constexpr std::string_view kText =
        "The recorder has restarted because it could not record. It does so again only after it "
        "has recorded something, and then deletes this file.\n";
    restarted_ = fs_replace_file(kNote, kText.data(), kText.size());
    return restarted_;  // without the note it would restart for ever
}

Upkeep::Upkeep(DvrSvrCtx& context, Recordings& recordings, RetentionWatch& retention)
    : context_(context),
      recordings_(recordings),
      retention_(retention),
      store_news_(context, recordings),
      lost_pictures_(context, recordings),
      life_sign_(context.log(), context.store().LastRecorded()) {
    thread_.Every(kSecond, [this] { Pass(); });
    counter_.Every(kSecond, [this] {
        store_news_.Look();
        lost_pictures_.Look();
    });
    system_disk_.Every(kSecond, [this] {
        platform::share_lengths();
        life_sign_.Give();
    });
}

Upkeep::~Upkeep() {
    thread_.Stop();
    counter_.Stop();
    system_disk_.Stop();
    lost_pictures_.Tell();
}

void Upkeep::Pass() {
    // When the schedule has ended pre-alarm recording, this empties the buffers once no event can
    // need them.
    recordings_.UpdateMaxPreRecTime();
    TellOfClock();
    WatchDrives();
    if (ZNBEngine* const store = context_.store().engine()) {
        retention_.DeleteWhatIsTooOld(*store, trusted_now());
    }
    if (restart_.IsDue(recordings_.tally(), [this] { return AnyDriveWorks(); })) AskForRestart();
    constexpr int kBetweenNotes = 60;
    if (passes_++ % kBetweenNotes == 0) context_.store().NoteRecorded();
}

void Upkeep::TellOfClock() {
    ServerLog& log = context_.log();
    const TrustedClock::Report report = trusted_clock().TakeReport();
    switch (report.news) {
        case TrustedClock::News::kNone:
        case TrustedClock::News::kJumped:  // store_news_ tells of a jump that is still doubted
            break;
        case TrustedClock::News::kCameBack:
            log.WriteLog(kLogNormal, kLogSystem,
                         u"the clock had jumped ahead, and is right again. no recording was "
                         u"misdated or deleted.");
            break;
        case TrustedClock::News::kBelieved:
            log.WriteLog(kLogCritical, kLogSystem,
                         u"the clock has kept its new time for 5 minutes. recordings follow it "
                         u"from now on.");
            break;
        case TrustedClock::News::kFirstSet:
            log.WriteLog(kLogNormal, kLogSystem,
                         u"the PC's time server has set the clock ahead by %I64d h, for the first "
                         u"time since the PC started. recordings follow it.",
                         (report.jump + kHour / 2) / kHour);
            break;
    }
}

// Tells of drives that fail or are back: the store goes on without them, and takes them up again,
// in silence.
void Upkeep::WatchDrives() {
    StoreFacts facts{.stopped = WatchRoom()};
    const auto system = platform::drive_space(u'C');
    facts.system_full = system && system->free < kSystemNeeds;
    NoteClock(facts);
    const ZNBEngine* const store = context_.store().engine();
    if (!store) return;
    const bool has_write_fault = recordings_.TakeWriteFault();
    for (const DB_ALLOC_ITEM& drive : context_.store().GetHddDrives()) {
        const StorageState state =
            drive.in_use ? store->GetStorageState(storage_path(drive)) : StorageState::kWorks;
        if (drive.in_use) {
            (state == StorageState::kWorks   ? facts.working
             : state == StorageState::kTaken ? facts.taken
                                             : facts.failing) +=
                static_cast<char16_t>(drive.letter);
        }
        ServerLog& log = context_.log();
        if (std::exchange(drive_states_[drive.letter], state) == state) {
            // When only one camera's folder cannot be written, that camera is recorded on another
            // drive, and nothing else tells of the fault.
            const bool is_one_camera =
                (has_write_fault || passes_ == 0) && state == StorageState::kWorks;
            if (is_one_camera && drive.in_use && platform::drive_answers(drive.letter, false))
                tell_foreign_files(storage_path(drive), log);
            continue;
        }
        if (state == StorageState::kFails && is_out_of_files()) {
            log.WriteLog(kLogCritical, kLogSystem,
                         u"the system gives the recorder no more open files, and drive %c: cannot "
                         u"be written. raise its limit (ulimit -n).",
                         drive.letter);
        } else if (state == StorageState::kFails && platform::drive_answers(drive.letter, false)) {
            tell_foreign_files(storage_path(drive), log);
        } else if (state == StorageState::kWorks && drive.in_use) {
            log.WriteLog(kLogCritical, kLogDb, u"drive %c: is back. %s", drive.letter,
                         what_it_holds(storage_path(drive)));
        }
    }
    store_news_.Note(std::move(facts));
}

void Upkeep::NoteClock(StoreFacts& facts) {
    facts.clock_lag = recordings_.LastTime() - trusted_now();
    facts.clock_jump = trusted_clock().DoubtedJump();
    // Capture is stopped while the recordings after the new time are being deleted. Then nothing
    // waits for the clock.
    facts.waits_for_clock =
        context_.store().GetThrPausebyTimeRolbak() && context_.capture().IsCapStarted();
}

// Whether recording has stopped because the drives are full.
bool Upkeep::WatchRoom() {
    RecordingStore& store = context_.store();
    std::unique_lock guard(store.lock());
    const bool stopped =
        store.engine() && store.UpdateFullState() && store.recording_type == kStopWhenFull;
    guard.unlock();
    if (!std::exchange(stopped_by_room_, stopped) && stopped) store.RunStorageFullAlarmOut(true);
    return stopped;
}

bool Upkeep::AnyDriveWorks() const {
    const ZNBEngine* const store = context_.store().engine();
    return std::ranges::any_of(context_.store().GetHddDrives(), [&](const DB_ALLOC_ITEM& drive) {
        const std::u16string path = storage_path(drive);
        return drive.in_use && store && store->GetStorageState(path) != StorageState::kTaken &&
               takes_files(path);
    });
}

void Upkeep::AskForRestart() {
    context_.log().WriteLog(kLogCritical, kLogSystem,
                            u"nothing can be recorded though the drives work. restarting once.");
    recordings_.ForEach(-1, [](int, CameraRecorder& recorder) { recorder.Close(); });
    context_.clients().SendSysReboot();
    if (thread_.Pause(kSecond)) context_.CallbackFunc();  // the consoles get the notice first
}

}  // namespace zn
