// Where a scheduled backup goes: the drives are those of the recorder's PC.
#include <algorithm>

#include "app/context/consoles/responses.h"
#include "app/panels/backup/backup_choices.h"
#include "app/panels/shared/panel_help.h"
#include "common/files/fs.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/engine/dialogs/file_panel.h"
#include "gui/engine/dialogs/files/file_entries.h"
#include "platform/disks/drives.h"
#include "platform/disks/room/kept_room.h"
#include "platform/files/paths.h"
#include "platform/text/format.h"
#include "programs/setup/backups/bak_schd_panel.h"
#include "programs/setup/page/fields.h"

namespace zn {
namespace {

constexpr char16_t kRecorder[] = u"IDC_COMBO_BAK_MEDIA_SERVER",
                   kMedium[] = u"IDC_COMBO_BAK_MEDIA_TYPE",
                   kDevice[] = u"IDC_COMBO_BAK_MEDIA_DEVICE",
                   kFolder[] = u"IDC_EDIT_BAK_MEDIA_PATH";
constexpr int kLongestPath = 126;

std::u16string drive_name(const BackupDevice& device) {
    return is_disc(device) ? device.name : root_of(device);
}

bool is_here() { return current_ctx() && current_ctx()->IsLocalSvr(); }

// The native folder on a drive of this PC, otherwise "". Also "" for a network folder, which may
// hang when it is asked.
std::string native_folder(const BackupDevice& device) {
    const bool may_ask = is_here() && device.type & (DT_FIXED | DT_REMOVABLE);
    return may_ask ? platform::find_path(first_folder(device, true)) : "";
}

std::u16string text_of(const BackupDevice& device) {
    const auto room = platform::room_for_copies(native_folder(device));
    const std::u16string name = drive_name(device);
    return room ? name + u' ' + format(LoadStringW(u"IDS_BAK_FREE"), size_text(*room, 1)) : name;
}

bool is_beside_recordings(const BackupDevice& device) {
    const std::string folder = native_folder(device);
    return !folder.empty() && platform::kept_free(folder) > 0;
}

}  // namespace

void BakSchdPanel::request() {
    devices_ = {};
    if (auto* const box = GetCtrl<ComboBox>(kRecorder)) {
        box->DeleteAllItems();
        if (current_ctx()) box->AddItem(current_ctx()->GetSysName(), 0);
        box->SetCurSel(0);
    }
    // Otherwise the arrow keys would choose one drive after the other in the closed box, and each
    // would replace the folder.
    for (const char16_t* const id : {kMedium, kDevice}) {
        if (auto* const box = GetCtrl<ComboBox>(id)) box->ChooseOnlyWhenOpen();
    }
    if (current_session()) current_session()->GetDevInfo();
}

void BakSchdPanel::OnAnswer(const Response& answer) {
    if (answer.code() != response_to(kPkGetDevInfo) || !current_ctx() ||
        answer.key() != current_ctx()->GetKey()) {
        return;
    }
    if (const auto devices = answer.body<PKB_DEV_INFO_RSP>()) devices_ = *devices;
    // Drive C: holds the programs, so no backup goes there.
    std::erase_if(devices_.devices, [](const BackupDevice& device) {
        return device.letter == u'C' || device.letter == u'c';
    });
    if (is_here()) platform::leave_drives_that_hang();
    std::ranges::stable_sort(devices_.devices, {}, [](const BackupDevice& device) {
        return is_disc(device) || is_beside_recordings(device);
    });
    if (is_loaded()) entries_.show_entry_again();
}

// Offers the media for which the recorder has a drive, and the one that the entry names.
void BakSchdPanel::show_target(const BakEntry& entry) {
    if (auto* const box = GetCtrl<ComboBox>(kMedium)) {
        box->DeleteAllItems();
        for (const Choice& medium : kBackupMedia) {
            const bool is_there = std::ranges::any_of(
                devices_.devices, [&](const auto& each) { return each.type & medium.value; });
            if (is_there || medium.value == entry.uMediaType)
                box->AddItem(LoadStringW(medium.text_id), medium.value);
        }
        const bool is_new = !entry.uMediaType && !devices_.devices.empty();
        choose(*this, kMedium, is_new ? devices_.devices[0].type : entry.uMediaType);
    }
    fill_devices(chosen(*this, kMedium, 0));
    auto* const box = GetCtrl<ComboBox>(kDevice);
    const auto own = std::ranges::find(offered_, entry.szDeviceName.c_str(), drive_name);
    // When the entry's drive is away just now, none is chosen, and the entry keeps its own.
    if (box && *entry.szDeviceName)
        box->SetCurSel(own == offered_.end() ? -1 : own - offered_.begin());
    show_root();
    if (*entry.szMediaPath) show_text(*this, kFolder, entry.szMediaPath, kLongestPath);
}

// Offers the drives for a medium. The value of each item, which becomes the entry's uMediaDevice,
// is the disc recorder's device number, or for other drives the position in the list.
void BakSchdPanel::fill_devices(uint32_t medium) {
    auto* const box = GetCtrl<ComboBox>(kDevice);
    if (!box) return;
    medium_ = medium;
    box->DeleteAllItems();
    std::erase_if(offered_ = devices_.devices,
                  [medium](const BackupDevice& device) { return !(device.type & medium); });
    for (const BackupDevice& device : offered_)
        box->AddItem(text_of(device), is_disc(device) ? device.index : box->GetItemCount());
    box->SetCurSel(0);
}

const PKB_DEV_INFO_RSP::Device* BakSchdPanel::chosen_device() const {
    const auto* const box = GetCtrl<ComboBox>(kDevice);
    const size_t index = box ? box->GetCurSel() : offered_.size();
    return index < offered_.size() ? &offered_[index] : nullptr;
}

void BakSchdPanel::read_target(BakEntry& entry) const {
    entry.uMediaType = chosen(*this, kMedium, entry.uMediaType);
    const BackupDevice* const device = chosen_device();
    if (device && drive_name(*device) != entry.szDeviceName.c_str()) {
        entry.uMediaDevice = chosen(*this, kDevice, 0);
        entry.szDeviceName = drive_name(*device).c_str();
    }
    read_text(*this, kFolder, entry.szMediaPath);
}

// Also called when the medium that is shown is chosen again. Then the folder stays.
void BakSchdPanel::OnMedium() {
    if (chosen(*this, kMedium, 0) == medium_) return;
    fill_devices(chosen(*this, kMedium, 0));
    show_root();
}

void BakSchdPanel::OnDevice() {
    std::u16string folder;
    GetChildWndText(kFolder, folder);
    const BackupDevice* const device = chosen_device();
    if (!device || !folder.starts_with(root_of(*device))) show_root();
}

void BakSchdPanel::show_root() {
    const BackupDevice* const device = chosen_device();
    SetChildWndText(kFolder, device ? first_folder(*device, is_here()) : u"");
    const bool is_risky = device && is_beside_recordings(*device);
    SetChildWndText(u"IDC_BAK_NOTE",
                    LoadStringW(is_risky ? u"IDS_BAK_SAME_DISK" : u"IDS_BAK_FOLDER_NOTE"));
}

void BakSchdPanel::OnBrowse() {
    std::u16string folder, root;
    GetChildWndText(kFolder, folder);
    if (folder.empty()) return void(MsgBox(LoadStringW(u"IDS_SEL_TYPE"), LoadStringW(u"IDS_SET")));
    root = folder.substr(0, 3);
    FilePanel panel(kFileFolder);
    panel.SetActiveDBMask(StgDevice::GetDriveMask(1, 1, 1, 0, 1, nullptr));
    panel.SetCurDir((fs_is_dir(folder.c_str()) ? folder : root).c_str());
    const auto alive = life();
    if (panel.DoModal() != IDOK || !*alive) return;
    const std::u16string wanted = panel.GetSelPath();
    if (wanted.substr(0, 1) != root.substr(0, 1)) return void(warn(u"IDS_BAK_WRONG_FOLDER"));
    fs_mak_dir(wanted.c_str());
    SetChildWndText(kFolder, wanted);
}

}  // namespace zn
