#include "app/panels/drives/eject_usb_panel.h"

#include "common/disks/usb_drive.h"
#include "gui/controls/lists/list_box.h"
#include "platform/disks/drives.h"
#include "platform/disks/mounts.h"
#include "platform/files/path_parts.h"
#include "platform/files/replace.h"
#include "platform/kernel/make_thread.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr char16_t kList[] = u"IDC_USB_LIST", kNews[] = u"IDC_USB_MSG";
constexpr uint32_t kMsgEjected = 11024;  // wParam: the id of the text that tells how it went

// One drive letter stands for all sticks. Ejecting it takes off the stick that was plugged in last,
// so this returns that stick's name. For any other drive, it returns "".
std::u16string own_name(const Drive& drive) {
    return drive.place == drive.folder ? u"" : platform::to_utf16(platform::name_of(drive.place));
}

// Returns the id of the text that tells how it went. A drive that the desktop still has mounted may
// be in use by other programs.
const char16_t* eject(const Drive& chosen) {
    const auto drive = platform::find_drive(chosen.letter);
    if (!drive || drive->place != chosen.place) return u"IDS_USB_IN_USE";
    // Asks here, because the system tells a failed write only once, and RemoveUsbDrive tries again.
    if (!platform::flush_disk_of(chosen.place)) return u"IDS_USB_NOT_WRITTEN";
    if (!RemoveUsbDrive(chosen.letter)) return u"IDS_USB_IN_USE";
    return platform::is_mount_point(chosen.place) ? u"IDS_USB_MOUNTED" : u"IDS_USB_EJECTED";
}

}  // namespace

void EjectUsbPanel::OnInit(InitEvent* event) {
    OkCancelPanel::OnInit(event);
    list_drives();
}

void EjectUsbPanel::list_drives() {
    auto* const list = GetCtrl<ListBox>(kList);
    if (!list) return;
    list->DeleteAllItems();
    listed_ = *drives();
    std::erase_if(listed_, [](const Drive& drive) { return !IsUsbDrive(drive.letter); });
    for (const Drive& drive : listed_) {
        const std::u16string name = own_name(drive);
        list->AddItem(format(u"%c:  %s", drive.letter, name.empty() ? drive.label : name));
    }
    list->SetCurSel(0);
    enable_ctrl(*this, u"IDC_OK", list->GetItemCount() > 0);
    if (list->GetItemCount() == 0) SetChildWndText(kNews, LoadStringW(u"IDS_USB_NONE"));
}

void EjectUsbPanel::OnOK() {
    const auto* const list = GetCtrl<ListBox>(kList);
    if (!list || list->GetCurSel() < 0 || ejecting_.joinable()) return;
    const Drive chosen = listed_[list->GetCurSel()];
    const std::u16string name = own_name(chosen);
    ejected_ = name.empty() ? format(u"%c:", chosen.letter) : name;
    enable_ctrl(*this, u"IDC_OK", false);
    enable_ctrl(*this, u"IDC_CANCEL", false);
    SetChildWndText(kNews, format(LoadStringW(u"IDS_USB_EJECTING"), ejected_));
    ejecting_ = platform::wait_for_thread<std::jthread>([window = m_hWnd, chosen] {
        post_message(window, kMsgEjected, as_param(eject(chosen)), 0);
    });
}

void EjectUsbPanel::OnCancel() {
    if (!ejecting_.joinable()) OkCancelPanel::OnCancel();
}

Param EjectUsbPanel::OnEjected(Param text, Param) {
    ejecting_ = {};
    enable_ctrl(*this, u"IDC_CANCEL", true);
    list_drives();
    SetChildWndText(kNews, format(LoadStringW(reinterpret_cast<const char16_t*>(text)), ejected_));
    return 0;
}

const MessageMap* EjectUsbPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_message(kMsgEjected, &EjectUsbPanel::OnEjected)}};
    return &map;
}

}  // namespace zn
