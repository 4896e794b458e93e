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

// "E:\ 1.82 TB", for drives of this PC. A network folder may hang when it is asked.
std::u16string text_of(const BackupDevice& device, bool is_here) {
    const bool has_size = is_here && device.type & (DT_FIXED | DT_REMOVABLE) && !is_disc(device);
    const auto space = has_size ? platform::drive_space(device.letter) : std::nullopt;
    return space ? drive_name(device) + u' ' + size_text(space->total) : drive_name(device);
}

}  // namespace

void BakSchdPanel::request() {
    devices_ = {};
    if (auto* const box = GetCtrl<ComboBox>(kRecorder)) {
        box->DeleteAllItems();
        if (current_ctx()) box->AddItem(current_ctx()->GetSysName(), 0);
        box->SetCurSel(0);
    }
    if (current_session()) current_session()->GetDevInfo();
}

void BakSchdPanel::OnAnswer(const Response& answer) {
    if (answer.code() != response_to(kPkGetDevInfo) || !current_ctx() ||
        answer.key() != current_ctx()->GetKey()) {
        return;
    }
    if (const auto devices = answer.body<PKB_DEV_INFO_RSP>()) devices_ = *devices;
    // The programs are there.
    std::erase_if(devices_.devices, [](const BackupDevice& device) {
        return device.letter == u'C' || device.letter == u'c';
    });
    if (is_loaded()) entries_.show_entry_again();
}

// Only media of which the recorder has a drive, and the one that the entry names.
void BakSchdPanel::show_target(const BakEntry& entry) {
    if (auto* const box = GetCtrl<ComboBox>(kMedium)) {
        box->DeleteAllItems();
        for (const Choice& medium : kBackupMedia) {
            const bool is_there = std::ranges::any_of(
                devices_.devices, [&](const auto& each) { return each.type & medium.value; });
            if (is_there || medium.value == entry.uMediaType)
                box->AddItem(LoadStringW(medium.text_id), medium.value);
        }
        choose(*this, kMedium, entry.uMediaType);
    }
    fill_devices(chosen(*this, kMedium, 0));
    choose(*this, kDevice, entry.uMediaDevice);
    show_text(*this, kFolder, entry.szMediaPath, kLongestPath);
    if (!*entry.szMediaPath) show_root();
}

// Disc recorders have numbers of their own.
void BakSchdPanel::fill_devices(uint32_t medium) {
    auto* const box = GetCtrl<ComboBox>(kDevice);
    if (!box) return;
    box->DeleteAllItems();
    std::erase_if(offered_ = devices_.devices,
                  [medium](const BackupDevice& device) { return !(device.type & medium); });
    const bool is_here = current_ctx() && current_ctx()->IsLocalSvr();
    for (const BackupDevice& device : offered_) {
        box->AddItem(text_of(device, is_here),
                     is_disc(device) ? device.index : box->GetItemCount());
    }
    box->SetCurSel(0);
}

const PKB_DEV_INFO_RSP::Device* BakSchdPanel::chosen_device() const {
    const auto* const box = GetCtrl<ComboBox>(kDevice);
    const size_t index = box ? box->GetCurSel() : offered_.size();
    return index < offered_.size() ? &offered_[index] : nullptr;
}

void BakSchdPanel::read_target(BakEntry& entry) const {
    entry.uMediaType = chosen(*this, kMedium, entry.uMediaType);
    entry.uMediaDevice = chosen(*this, kDevice, entry.uMediaDevice);
    if (chosen_device()) entry.szDeviceName = drive_name(*chosen_device()).c_str();
    read_text(*this, kFolder, entry.szMediaPath);
}

void BakSchdPanel::OnMedium() {
    fill_devices(chosen(*this, kMedium, 0));
    show_root();
}

void BakSchdPanel::show_root() {
    SetChildWndText(kFolder, chosen_device() ? root_of(*chosen_device()) : u"");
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
