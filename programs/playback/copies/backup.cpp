#include "programs/playback/copies/backup.h"

#include <utility>

#include "app/panels/backup/bak_panel.h"
#include "app/panels/shared/panel_help.h"
#include "app/panels/timeline/tmln_panel.h"
#include "client/media/display/display.h"
#include "common/time/utime.h"
#include "platform/disks/drives.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/frame/recorders.h"
#include "programs/playback/playing/player.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

constexpr utime kLengthWithoutRange = kMinute;
// No message tells of a drive that is plugged in, so the open dialog looks for new ones.
constexpr uint32_t kNewDrivesTimer = 100, kNewDrivesPeriodMs = 1000;

std::u16string drive_letters() {
    std::u16string letters;
    const auto drives = platform::drives();
    for (const platform::Drive& drive : *drives) letters += drive.letter;
    return letters;
}

}  // namespace

void PlbBackup::prepare() {
    const TmlnPanel* const timeline = GetTmlnPanel();
    if (!may_back_up() || !GetAppSts()->IsEnableBak() || !timeline) return;
    utime start = 0, end = 0;
    timeline->GetTimeRange(start, end);
    if (start == 0) return;
    const std::shared_ptr<Bak> job = begin();
    job->SetBakupTimeRange(start, start == end ? start + kLengthWithoutRange : end);
    job->SetBakupCurTime(timeline->GetCurTime());
    job->SetBakupCambit(frame_.player().cameras());
    UCAMID selected;
    frame_.GetMdDisp()->GetUCAMID(frame_.GetMdDisp()->GetSelPos(), selected);
    job->SetSelCam(selected.camera);
    job->SetCovertCambit(~visible_cameras(*current_ctx()));
}

void PlbBackup::show_dialog() {
    const std::shared_ptr<Bak> job = this->job();
    // Calculated at each call, because the mask also hides letters without a drive, and a drive may
    // have been plugged in since.
    const uint32_t hidden_drives = StgDevice::GetDriveMask(1, 1, 1, 0, 1, nullptr);
    if (panel_) {
        panel_->SetActiveDbMask(hidden_drives);
        if (panel_->InitBakup(job.get(), frame_.GetDateFormat())) panel_->InitMedia();
        return;
    }
    BakPanel panel;
    if (!panel.InitBakup(job.get(), frame_.GetDateFormat())) {
        end();
        return void(warn(u"IDS_BAK_NOT_FROM_HERE", MB_ICONWARNING));
    }
    panel.SetActiveDbMask(hidden_drives);
    GetAppSts()->SetShowBakWnd(1);
    drives_ = drive_letters();
    StartTimer(kNewDrivesTimer, kNewDrivesPeriodMs);

    const auto alive = life();
    panel_ = &panel;
    const bool confirmed = panel.DoModal() == IDOK;
    if (!*alive) return;
    panel_ = nullptr;
    StopTimer(kNewDrivesTimer);
    end();
    if (confirmed)
        hand_over(*job, !panel.IsLocalServer(), panel.GetBackupItem(), panel.GetServerKey());
}

int PlbBackup::OnTimer(TimerEvent* event) {
    if (event->id != kNewDrivesTimer) return BackupEntry::OnTimer(event);
    if (std::exchange(drives_, drive_letters()) != drive_letters() && current_session())
        current_session()->GetDevInfo();
    return 1;
}

void PlbBackup::take_size(const std::optional<PKB_BACKUP_SIZE_RSP>& size) {
    if (!job() || !panel_) return;
    if (size) {
        job()->SetVideoFmt(size->width, size->height);
        job()->SetFrameCnt(size->pictures);
        job()->SetBakupSize(size->bytes);
    }
    panel_->SendMsg(BakPanel::kMsgSizeAnswered, size.has_value());
}

void PlbBackup::tell_of_stop(Param result) {
    constexpr Param kMediumFull = 1, kNoRoom = 2;
    if (result == kMediumFull || result == kNoRoom) warn(u"IDS_BAK_FULL", MB_OK);
}

}  // namespace zn
