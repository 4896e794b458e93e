#include "programs/watch/copies/instant_backup.h"

#include <bit>

#include "gui/engine/dialogs/file_panel.h"
#include "platform/disks/drives.h"
#include "platform/disks/room/kept_room.h"
#include "platform/files/paths.h"
#include "programs/watch/frame/frame.h"
#include "services/storage/stg_device.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/blockdb/files/paths.h"

namespace zn {
namespace {

constexpr uint32_t kSizePatienceMs = 30'000;
constexpr uint32_t kAllEvents = ~0u;

// The offered drives to which a backup can go. Bit 0 is A:.
uint32_t usable_drives(const PKB_DEV_INFO_RSP& offered) {
    uint32_t told = 0;
    for (const auto& device : offered.devices) {
        const char16_t letter = drive_letter(device.letter);
        if (letter) told |= 1u << (letter - 'A');
    }
    return told & ~StgDevice::GetDriveMask(0, 1, 0, 1, 1, nullptr);
}

bool holds_store(char16_t letter) {
    return has_schema(storage_path(letter)) || has_schema(released_path(letter));
}

// Where the chooser opens: if possible on a drive that will not be refused.
std::u16string first_root(uint32_t usable) {
    char16_t first = 'A' + std::countr_zero(usable);
    for (char16_t letter = 'Y'; letter >= 'D'; --letter) {
        if ((usable >> (letter - 'A') & 1) && !holds_store(letter)) first = letter;
    }
    return format(u"%c:\\", first);
}

// Empty when the user gives up.
std::u16string choose_folder(uint32_t usable) {
    for (std::u16string folder = first_root(usable);;) {
        FilePanel chooser(kFileFolder);
        chooser.SetActiveDBMask(~usable);
        chooser.SetCurDir(folder.c_str());
        GetAppSts()->SetShowMsgBox(1);
        folder = chooser.DoModal() == IDOK ? chooser.GetSelPath() : u"";
        GetAppSts()->SetShowMsgBox(0);
        if (folder.empty() || !holds_store(folder[0])) return folder;
        warn(u"IDS_IBAK_SELECT_DRIVE");
    }
}

bool has_room(const std::u16string& folder, uint64_t bytes) {
    const auto space = drive_space(folder[0]);
    if (!space || !space->total || !space->free) return warn(u"IDS_IBAK_DRIVE_FULL"), false;
    return room_for_copies(find_path(folder)).value_or(0) > bytes ||
           warn(u"IDS_LACK_BAK_STG_MSG", MB_OKCANCEL) == IDOK;
}

tagInstBakupItem item_for(const Bak& job, const std::u16string& folder) {
    const char16_t letter = drive_letter(folder[0]);
    const auto drive = find_drive(letter);
    tagInstBakupItem item;
    job.GetBakupTimeRange(item.starttime, item.endtime);
    item.cambit = job.GetBakupCambit();
    item.device = letter;
    item.evtmask = kAllEvents;
    item.avicps = -1;
    item.audio = 1;
    item.backupsize = job.GetBakupSize();
    item.storagetype = drive && drive->kind == DriveKind::kRemovable ? DT_REMOVABLE : DT_FIXED;
    item.driver = format(u"%c:\\", letter);
    item.path = folder;
    return item;
}

}  // namespace

void InstantBackup::begin() {
    const AppSts& status = *GetAppSts();
    if (!may_back_up() || !status.IsEnableBak() || status.IsInstPlb() || status.IsShowMsgBox())
        return;
    const AppCtx* const recorder = frame_.screen.ask_for_selection();
    if (!recorder) return;
    const int camera = frame_.screen.selected_camera().camera;
    if (recorder->GetCamState(camera) & (kCameraOff | kCameraCovert)) return;

    utime to;
    getcurutime(&to);
    const utime from = to - frame_.settings.backup_span();
    const uint64_t cameras = uint64_t{1} << camera;
    recorder->GetSession()->GetBackupSize(cameras, from, to, kAllEvents);
    const auto job = entry_.begin();
    job->SetCurKey(recorder->GetKey());
    job->SetBakupTimeRange(from, to);
    job->SetBakupCambit(cameras);
    frame_.StartTimer(kTimerBackupSize, kSizePatienceMs);
}

void InstantBackup::take_size(uint64_t bytes) {
    if (!entry_.job()) return;
    if (bytes == 0) return give_up(), void(warn(u"IDS_NO_REC_DATA"));
    entry_.job()->SetBakupSize(bytes);
    go_on();
}

void InstantBackup::give_up() {
    frame_.StopTimer(kTimerBackupSize);
    entry_.end();
}

// Lets the user choose the folder as soon as both the size and the drives are known.
void InstantBackup::go_on() {
    const auto job = entry_.job();
    if (!entry_.has_drives() || job->GetBakupSize() == 0) return;
    give_up();
    const PKB_DEV_INFO_RSP* const offered = job->GetDeviceInfo(GetCtxMgr()->GetCurKey());
    const uint32_t usable = offered ? usable_drives(*offered) : 0;
    if (!usable) return void(warn(u"IDS_DEVICE_NOT_FOUND_MSG"));

    const std::u16string folder = choose_folder(usable);
    if (!folder.empty() && has_room(folder, job->GetBakupSize()))
        entry_.hand_over(*job, 0, item_for(*job, folder));
}

}  // namespace zn
