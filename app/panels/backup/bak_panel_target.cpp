// Recorder, medium, device and folder: each choice narrows the next. When the drives change, the
// choices stay. No other drive takes the place of one that is gone.
#include <algorithm>

#include "app/panels/backup/bak_panel.h"
#include "app/panels/shared/choices.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/engine/dialogs/file_panel.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

uint32_t drive_bit(const BackupDevice& device) {
    return device.letter >= u'A' && device.letter <= u'Z' ? 1u << (device.letter - u'A') : 0;
}

}  // namespace

int BakPanel::IsLocalServer() const {
    const AppCtx* const local = GetCtxMgr() ? GetCtxMgr()->GetLocalCtx() : nullptr;
    return local && local->GetKey() == server_;
}

// The drives that are hidden are this PC's: on another PC, the same letters are other drives.
std::vector<BackupDevice> BakPanel::devices() const {
    const PKB_DEV_INFO_RSP* const told = job_ ? job_->GetDeviceInfo(server_) : nullptr;
    std::vector<BackupDevice> devices = told ? told->devices : std::vector<BackupDevice>();
    const uint32_t hidden = IsLocalServer() ? hidden_drives_ : 0;
    std::erase_if(devices, [&](const BackupDevice& device) {
        return !medium_of(device) || !(drive_bit(device) & ~hidden);
    });
    return devices;
}

void BakPanel::InitMedia() {
    if (!job_ || !hwnd()) return;
    show_servers();
    show_media();
}

void BakPanel::show_servers() {
    auto* const box = GetCtrl<ComboBox>(u"IDC_BAK_SERVER");
    if (!box) return;
    box->DeleteAllItems();
    for (const auto& [index, server] : job_->GetServerItems()) {
        box->AddItem(server.name, index);
        if (server.key == server_) box->SetCurSel(box->GetItemCount() - 1);
    }
}

void BakPanel::OnServer() {
    const auto server = job_->GetServerItems().find(chosen(*this, u"IDC_BAK_SERVER", -1));
    if (server == job_->GetServerItems().end() || server->second.key == server_) return;
    server_ = server->second.key;
    choices_.device.reset();
    wanted_.reset();
    show_media();
}

void BakPanel::show_media() {
    const std::vector<BackupDevice> offered = devices();
    std::vector<Choice> media;
    for (const Choice& medium : kBackupMedia) {
        if (std::ranges::count(offered, uint32_t(medium.value), medium_of)) media.push_back(medium);
    }
    fill_choices(*this, u"IDC_BAK_MEDIA", media);
    if (wanted_) choose_if_listed(*this, u"IDC_BAK_MEDIA", medium_of(*wanted_));
    show_devices();
}

// Also called when the medium that is shown is chosen again. Then the drive stays.
void BakPanel::OnMedia() {
    const uint32_t medium = chosen(*this, u"IDC_BAK_MEDIA", 0);
    if (!choices_.device || medium_of(*choices_.device) != medium) wanted_.reset();
    show_devices();
}

void BakPanel::show_devices() {
    auto* const box = GetCtrl<ComboBox>(u"IDC_BAK_DEVICE");
    if (!box) return;
    const uint32_t medium = chosen(*this, u"IDC_BAK_MEDIA", 0);
    box->DeleteAllItems();
    for (const BackupDevice& device : devices()) {
        if (!medium || medium_of(device) == medium) box->AddItem(device.name, device.letter);
    }
    wanted_ ? choose_if_listed(*this, u"IDC_BAK_DEVICE", wanted_->letter)
            : choose(*this, u"IDC_BAK_DEVICE", 0);
    OnDevice();
}

void BakPanel::OnDevice() {
    const std::vector<BackupDevice> offered = devices();
    const uint32_t letter = chosen(*this, u"IDC_BAK_DEVICE", 0);
    const auto device = std::ranges::find(offered, letter, &BackupDevice::letter);
    const bool is_new = !choices_.device || choices_.device->letter != letter;
    choices_.device = device == offered.end() ? std::nullopt : std::optional(*device);
    if (choices_.device) wanted_ = choices_.device;

    const bool has_folder = choices_.device && !is_disc(*device);
    if (is_new) {
        choices_.folder = has_folder ? first_folder(*device, IsLocalServer()) : u"";
        SetChildWndText(u"IDC_BAK_PATH", choices_.folder);
    }
    enable_ctrl(*this, u"IDC_BAK_PATH", has_folder);
    enable_ctrl(*this, u"IDC_BAK_BROWSE", has_folder && IsLocalServer());
}

void BakPanel::OnBrowse() {
    if (!choices_.device) return;
    FilePanel panel(kFileFolder);
    panel.SetActiveDBMask(~drive_bit(*choices_.device));
    panel.SetCurDir(choices_.folder.c_str());
    if (panel.DoModalOver(this) == IDOK) SetChildWndText(u"IDC_BAK_PATH", panel.GetSelPath());
}

}  // namespace zn
