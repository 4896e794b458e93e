#include "app/panels/consoles/backup_entry.h"

#include <utility>

#include "app/common/programs/programs.h"
#include "app/panels/shared/panel_help.h"
#include "common/time/clocks.h"

namespace zn {
namespace {

enum Timer : uint32_t { kDrivesTimer = 1, kConsoleTimer };
constexpr uint32_t kLookMs = 100;
constexpr int64_t kDrivesPatienceMs = 8000, kConsolePatienceMs = 100'000, kUnseenPatienceMs = 5000;

}  // namespace

void BackupEntry::start_timer(uint32_t id, uint32_t period_ms) {
    if (!m_hWnd) Create();
    StartTimer(id, period_ms);
}

std::shared_ptr<Bak> BackupEntry::begin() {
    job_ = std::make_shared<Bak>();
    GetAppSts()->SetEnableBak(0);
    if (const CtxMgr* const recorders = GetCtxMgr()) {
        job_->SetCurKey(recorders->GetCurKey());
        int index = 0;
        for (const auto& [key, context] : recorders->GetCtxMap()) {
            context->GetSession()->GetDevInfo();
            // GetSvrName() is "LocalServer" for this PC's recorder. The user knows it by the system
            // name that its owner gave it.
            const bool is_named = context->IsLocalSvr() && *context->GetSysName();
            job_->SetServerItem(index++, key,
                                is_named ? context->GetSysName() : context->GetSvrName());
        }
    }
    drives_due_ms_ = hqtime_now_ms() + kDrivesPatienceMs;
    start_timer(kDrivesTimer, kLookMs);
    return job_;
}

void BackupEntry::end() {
    StopTimer(kDrivesTimer);
    job_.reset();
    GetAppSts()->SetEnableBak(1);
}

void BackupEntry::take_drives(const ipkey& recorder, const PKB_DEV_INFO_RSP& drives) {
    if (!job_) return;
    job_->SetDeviceInfo(recorder, drives);
    look_for_drives();
}

// The timer calls this, too, because a recorder that is lost or silent tells nothing.
void BackupEntry::look_for_drives() {
    if (job_ && hqtime_now_ms() >= drives_due_ms_) job_->DropSilentServers();
    if (!has_drives()) return;
    StopTimer(kDrivesTimer);
    on_drives_();
}

// Puts the job into the list of backups before it starts the backup console, because the console
// reads the list when it starts. One that runs already is told of the job by UpdateBakupList.
void BackupEntry::hand_over(const Bak& job, int remote, const tagInstBakupItem& item,
                            const ipkey& target) {
    if (!job.UpdateBakupList(remote, item, target)) {
        warn(u"IDS_BAK_NOT_LISTED");
    } else if (IsInstalledZnApp(GetZnAppId(kAppBackup))) {
        show_console();
    } else if (!remote) {
        warn(u"IDS_BAK_WAITS", MB_ICONWARNING);
    }
}

void BackupEntry::show_console() {
    if (current_ctx() && !may_back_up()) return;
    const uint32_t id = GetZnAppId(kAppBackup);
    if (!IsExecZnApp(id, 0) && !ExecZnApp(id, nullptr)) return void(warn(u"IDS_BAK_NO_CONSOLE"));
    GetAppSts()->SetShowBakWnd(1);
    console_due_ms_ = hqtime_now_ms() + kConsolePatienceMs;
    console_is_unseen_ = false;
    start_timer(kConsoleTimer, kLookMs);
}

void BackupEntry::look_for_console() {
    const uint32_t id = GetZnAppId(kAppBackup);
    if (IsExecZnApp(id, 1)) {
        if (ShowZnApp(id, nullptr, 1)) return void(StopTimer(kConsoleTimer));
        // The recorder has started the backup console without a screen. That one ends as soon as no
        // disc is being burnt and no copy is being finished. If this happens within
        // kUnseenPatienceMs, another console is started here.
        if (!std::exchange(console_is_unseen_, true))
            console_due_ms_ = hqtime_now_ms() + kUnseenPatienceMs;
    } else if (console_is_unseen_ && !IsExecZnApp(id, 0)) {
        console_is_unseen_ = false;
        ExecZnApp(id, nullptr);
    }
    if (hqtime_now_ms() < console_due_ms_) return;
    StopTimer(kConsoleTimer);
    if (console_is_unseen_) warn(u"IDS_BAK_UNSEEN", MB_ICONINFORMATION);
}

int BackupEntry::OnTimer(TimerEvent* event) {
    event->id == kDrivesTimer ? look_for_drives() : look_for_console();
    return 1;
}

}  // namespace zn
