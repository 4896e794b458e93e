#include "programs/server/workspace/workspace.h"

#include <utility>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "config/records/schedules.h"
#include "platform/machine/control.h"
#include "platform/machine/options.h"
#include "platform/programs/stop_signals.h"
#include "platform/programs/versions/recorder_progress.h"
#include "platform/programs/versions/successor.h"
#include "platform/windows/message.h"
#include "programs/server/workspace/backup_console.h"
#include "programs/server/workspace/clock/clock_changer.h"
#include "programs/server/workspace/clock/time_sync.h"
#include "programs/server/workspace/disk_check.h"
#include "programs/server/workspace/settings/languages.h"
#include "programs/server/workspace/settings/setup_changes.h"
#include "programs/server/workspace/store_drives.h"
#include "programs/server/workspace/web_page.h"
#include "server/engine/context/disk_health.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/devices/tills/pos_front.h"
#include "server/engine/recording/engine.h"
#include "server/engine/server.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"
#include "services/storage/backup_list_lock.h"

namespace zn {
namespace {

using namespace platform;

constexpr size_t kMostTasks = 4;

enum Message : uint32_t { kInitialised = 13024, kNotInitialised, kStart, kRestartPc };

enum Timer : uint32_t {
    kTimeSyncTimer = 16386,
    kClockPatienceTimer,
    kResumeTimer,
    kFiguresTimer,
    kDiskCheckTimer,
    kStorageLogTimer,
    kBackupConsoleTimer,
    kOwnerFilesTimer,
};

// Timers that run while the server runs.
constexpr struct {
    Timer timer;
    uint32_t period;
} kServerTimers[] = {
    {kFiguresTimer, kMinute}, {kDiskCheckTimer, 10 * kMinute}, {kStorageLogTimer, kDay}};

// The store broadcasts this message when it has deleted recordings to make room.
uint32_t overwritten_message() {
    static const uint32_t message = register_message(u"ZN_STOP_FRAME_MSG");
    return message;
}

uint32_t store_work_message() {
    static const uint32_t message = register_message(kStoreWorkMessage);
    return message;
}

uint32_t store_trouble_message() {
    static const uint32_t message = register_message(kStoreTroubleMessage);
    return message;
}

}  // namespace

class SvrWorkspace::Server : public ZnSvr {
 public:
    explicit Server(SvrWorkspace& workspace) : workspace_(workspace) {}

 private:
    std::unique_ptr<DvrSvrCtx> CreateCtx() override {
        auto context = ZnSvr::CreateCtx();
        workspace_.owner_.OnLogOpened(context->log());
        workspace_.early_context_ = context.get();
        if (workspace_.closing_) context->SetConvertResult(DvrSvrCtx::kGiveUp);
        return context;
    }

    SvrWorkspace& workspace_;
};

class RecordingSign {
 public:
    RecordingSign() {
        register_class(kRecordingClass, 0, kDefaultProc);
        window_ = create_window({kRecordingClass, u"", 0, 0, {}, nullptr, 0, nullptr});
    }
    ~RecordingSign() { destroy_window(window_); }

 private:
    HWND window_;
};

SvrWorkspace::SvrWorkspace(Operator& owner) : owner_(owner), worker_(kMostTasks) {
    const WindowProc procedure{
        [](void* self, HWND window, uint32_t message, Param wParam, Param lParam) {
            return static_cast<SvrWorkspace*>(self)->OnMessage(window, message, wParam, lParam);
        },
        this};
    register_class(kRecorderClass, 0, kDefaultProc);
    CREATESTRUCT how{};
    how.class_name = kRecorderClass;
    window_ = create_window(how, &procedure);
    worker_.Post([this] { StartUp(); });
}

// The start-up thread may be waiting for this window to handle a message, or for the operator's
// answer whether to convert the recordings. Ends both waits first.
SvrWorkspace::~SvrWorkspace() {
    destroy_window(window_);
    closing_ = true;
    if (DvrSvrCtx* context = early_context_) context->SetConvertResult(DvrSvrCtx::kGiveUp);
    if (context_) {
        StopServer();
    } else {
        LimitEnd(nullptr);  // the start may hang at a drive, too
    }
    worker_.Stop();
    devices_.Stop();
}

// --- Starting and stopping ----------------------------------------------------------------------

void SvrWorkspace::StartUp() {
    pthread_getcpuclockid(pthread_self(), &start_up_clock_);
    opening_store_ = true;
    char16_t awaited = 0;
    std::vector<DB_ALLOC_ITEM> drives = find_store_drives([&](char16_t letter, int64_t ms) {
        if (std::exchange(awaited, letter) != letter) owner_.OnWaitingForDrive(letter);
        return worker_.Pause(ms);
    });
    if (worker_.stopping()) return;
    bool done = has_store(drives) || owner_.AllocateDrives(drives, failure_);
    const std::u16string left_out = done ? std::exchange(failure_, {}) : u"";
    if (done) {
        server_ = std::make_unique<Server>(*this);
        initialising_ = true;
        done = server_->Init(drives, kMostRemoteUsers, GetZnOem());
        if (DvrSvrCtx* context = server_->GetSvrCtx()) {
            owner_faults_.Tell(context->log());
            if (!left_out.empty()) {
                context->log().WriteLog(kLogCritical, kLogDb, u"%s Nothing is recorded there.",
                                        left_out);
            }
        }
    }
    opening_store_ = false;
    if (done) publish_languages(server_->GetSvrCtx()->settings());
    post_message(window_, done ? kInitialised : kNotInitialised, 0, 0);
}

void SvrWorkspace::OnInitialised(bool done) {
    initialising_ = false;
    if (!done) return Fail(failure_);
    context_ = server_->GetSvrCtx();
    context_->SetSvrCbFunc([window = window_] { post_message(window, kRestartPc, 0, 0); });
    clock_ = std::make_unique<ClockChanger>(*context_);
    time_sync_ = std::make_unique<TimeSync>(*context_);
    disk_check_ = std::make_unique<DiskCheck>(context_->log());
    backup_console_ = std::make_unique<BackupConsole>(*context_);
    owner_.OnInitialised(*context_);
    start_timer(window_, kTimeSyncTimer, kMinute);
    start_timer(window_, kOwnerFilesTimer, 5 * kSecond);
    // The recording waits for the time server, so that the first picture gets the right time, but
    // not longer than this.
    start_timer(window_, kClockPatienceTimer, 10 * kSecond);
    worker_.Post([this] {
        time_sync_->RunAtStart();
        post_message(window_, kStart, 0, 0);
        context_->StartDdns();
    });
    devices_.Post([this] { context_->OpenDevices(); });
}

void SvrWorkspace::StartFirst() {
    stop_timer(window_, kClockPatienceTimer);
    if (!std::exchange(has_started_, true)) Start();
}

void SvrWorkspace::Start() {
    if (!context_) return;
    if (!server_->Start()) return Fail({});
    recording_sign_ = std::make_unique<RecordingSign>();
    context_->store().mail_when_full = true;
    for (const auto& [timer, period] : kServerTimers) start_timer(window_, timer, period);
    TellMissingThreads();
    web_page_ = std::make_unique<WebPage>(*context_);
    if (const std::string address = web_page_->address(); !address.empty()) {
        owner_.OnWebPage(address);
    }
    owner_.OnStarted();
    CallBackupConsole(false);
}

void SvrWorkspace::Stop() {
    if (!context_) return;
    StopServer();
    patience_.Every(0, {});
    recording_sign_.reset();
    for (const auto& each : kServerTimers) stop_timer(window_, each.timer);
}

// Ends the recording first, so that the recordings are safe even if the rest hangs.
void SvrWorkspace::StopServer() {
    DvrEngine* const engine = server_->GetSvrEngine();
    LimitEnd(engine);
    engine->Stop();
    LimitEnd(nullptr);
    web_page_.reset();
    server_->Stop();
}

// Ends the recorder, or starts its next run, when a thread hangs for 30 seconds, for example at the
// disk of the log, of receipts or of backups. But while a slow disk still takes pictures, the
// 30 seconds begin again and again, until all waiting pictures are written.
void SvrWorkspace::LimitEnd(const DvrEngine* recording) {
    constexpr int64_t kPatience = 30 * kSecond;
    written_ = recording ? recording->recorded_pictures() : 0;
    patience_.Every(kPatience, [=, this] {
        const int64_t before = written_;
        if (recording) written_ = recording->recorded_pictures();
        if (written_ != before) return;
        if (restarts_ && !StopSignals::was_caught()) {
            setenv(Operator::kHasRun, "yes", true);
            plan_successor();
        }
        end_at_once();
    });
}

// The processor time that the start-up thread has used for the store, or 0 when it opens none. The
// number grows as long as the thread works, and stands still when it is stuck.
uint32_t SvrWorkspace::StoreWork() const {
    timespec used{};
    if (!opening_store_ || clock_gettime(start_up_clock_, &used) != 0) return 0;
    return used.tv_sec * 1'000'000 + used.tv_nsec / 1000 + 1;
}

// Once there is a server, its log knows the reason better.
void SvrWorkspace::Fail(const std::u16string& reason) {
    DvrSvrCtx* context = server_ ? server_->GetSvrCtx() : nullptr;
    if (context) {
        context->log().WriteLog(kLogFatal, kLogSystem, u"Server initialization is failed.");
        context->log().NoteFailure(u"The event log tells why.");
    }
    restarts_ = true;
    owner_.OnEnding(Operator::Ending::kFailed, context ? context->log().failure() : reason);
}

// Restarts the PC, or only the program if the PC can't be restarted. This run can't just go on: it
// sends no more news to consoles that were told of the restart (see ClientList::SendSysReboot).
void SvrWorkspace::RestartPc() {
    restarts_ = true;
    if (options().power) {
        Stop();
        if (restart_machine()) return owner_.OnEnding(Operator::Ending::kClosed, {});
    }
    context_->log().WriteLog(
        kLogNormal, kLogSystem,
        u"the PC could not be restarted: see Options in the guide. only the recorder restarts.");
    owner_.OnEnding(Operator::Ending::kRestart, {});
}

// --- Messages -----------------------------------------------------------------------------------

Param SvrWorkspace::OnMessage(HWND window, uint32_t message, Param wParam, Param lParam) {
    if (message == WM_CLOSE) {
        owner_.OnEnding(Operator::Ending::kClosed, {});
    } else if (message == g_uMakeWayMsg) {
        plan_successor();
        owner_.OnEnding(Operator::Ending::kClosed, {});
    } else if (message == kInitialised || message == kNotInitialised) {
        OnInitialised(message == kInitialised);
    } else if (message == g_uConvertDbVersionMsg && wParam == 1 && initialising_) {
        // The start-up thread waits for this, inside the server's Init.
        server_->GetSvrCtx()->SetConvertResult(owner_.AskConversion());
    } else if (message == store_work_message()) {
        return StoreWork();
    } else if (!context_) {
        return kDefaultProc(window, message, wParam, lParam);
    } else if (message == store_trouble_message()) {
        return context_->store().health().trouble >= kStoreFull;
    } else if (message == WM_TIMER) {
        OnTimer(wParam);
    } else if (message == kStart) {
        StartFirst();
    } else if (message == kRestartPc) {
        RestartPc();
    } else if (message == g_uUpdateSetupMsg) {
        OnSetupChange(type_of_setup_change(wParam));
    } else if (message == overwritten_message()) {
        context_->tills().POSTblDelete();
    } else if (message == g_uChkBakupConsoleMsg) {
        CallBackupConsole(true);
    } else if (message == g_uSetSvrEngine) {
        OnEngineNews(wParam);
        return 1;
    }
    return 0;
}

void SvrWorkspace::OnSetupChange(int type) {
    apply_setup_change(*context_, type);
    if (type == kSetupBackupSchedule) CallBackupConsole(false);
    if (web_page_ && (type == kSetupPort || type == kSetupNetwork)) web_page_->Follow();
}

void SvrWorkspace::OnEngineNews(uint32_t news) {
    switch (news) {
        case kEngineReallocated:
            figures_.Post([this] { ReportStorage(false); });
            break;
        case kEngineTimeChanged:
            clock_->Change();
            if (clock_->is_skipping()) start_timer(window_, kResumeTimer, kSecond);
            break;
        case kEngineUpdateRecordedTime:
            server_->GetSvrEngine()->UpdateTableHeader();
            break;
    }
}

void SvrWorkspace::OnTimer(uint32_t timer) {
    switch (timer) {
        case kTimeSyncTimer:
            worker_.Post([this] { time_sync_->RunWhenDue(); });
            break;
        case kClockPatienceTimer:
            StartFirst();
            break;
        case kResumeTimer:
            clock_->ResumeWhenDue();
            if (!clock_->is_skipping()) stop_timer(window_, kResumeTimer);
            break;
        case kFiguresTimer:
            // Starts the backup console again if its user has logged out or it was killed, perhaps
            // in the middle of a job.
            CallBackupConsole(fs_is_exist(backup_list_path().c_str()));
            worker_.Post([this] { BackupConsole::TellOutcomes(*context_); });
            web_page_->Follow();
            TellMissingThreads();
            worker_.Post([this] {
                context_->RefreshSettings();
                context_->FollowRouter();
                context_->StartDdns();
            });
            [[fallthrough]];
        case kStorageLogTimer:
            figures_.Post([=, this] { ReportStorage(timer == kStorageLogTimer); });
            break;
        case kBackupConsoleTimer:
            if (!backup_console_->Look()) stop_timer(window_, timer);
            break;
        case kOwnerFilesTimer:
            worker_.Post([this] { owner_faults_.TellNew(context_->log()); });
            break;
        case kDiskCheckTimer:
            worker_.Post([this] { disk_check_->Run(context_->disks()); });
            break;
    }
}

// Starts the backup console for a job in the list, or otherwise for the schedule.
void SvrWorkspace::CallBackupConsole(bool for_job) {
    const bool has_schedule = context_->settings().Get<cfgSET_BACKSCHD>()->items.size() > 0;
    if (for_job ? backup_console_->Call() : has_schedule && backup_console_->KeepRunning())
        start_timer(window_, kBackupConsoleTimer, BackupConsole::kLookPeriodMs);
}

// Logs how many tasks wait for a thread. They begin as soon as the system gives the recorder more.
void SvrWorkspace::TellMissingThreads() {
    const int missing = NeededThread::waited_for();
    if (std::exchange(missing_threads_, missing) == missing || missing == 0) return;
    context_->log().WriteLog(kLogCritical, kLogSystem,
                             u"the system gives the recorder too few threads: %d of its tasks "
                             u"wait, and recording may be one of them. raise its limit (ulimit -u, "
                             u"or TasksMax of the service).",
                             missing);
}

void SvrWorkspace::ReportStorage(bool to_log) {
    const auto figures = context_->store().GetDBAllocedInfo();
    if (!figures) return;
    if (!to_log) return context_->store().SendDbStgInfo(*figures);
    context_->log().WriteLog(kLogNormal, kLogDb,
                             u"storage information : alloc size : %I64d bytes, used size : %I64d "
                             u"bytes, event size : %I64d bytes",
                             figures->total, figures->used, figures->events);
}

}  // namespace zn
