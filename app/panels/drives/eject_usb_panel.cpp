#include "app/panels/drives/eject_usb_panel.h"

#include "common/disks/usb_drive.h"
#include "gui/controls/lists/list_box.h"
#include "platform/disks/drives.h"
#include "platform/disks/mounts.h"
#include "platform/kernel/make_thread.h"

namespace zn {
namespace {

constexpr char16_t kList[] = u"IDC_USB_LIST", kNews[] = u"IDC_USB_MSG";
constexpr uint32_t kMsgEjected = 11024;  // the letter, and the text that tells how it went

// While the desktop has it mounted, other programs may be writing to it.
const char16_t* eject(char16_t letter) {
    const auto drive = platform::find_drive(letter);
    if (!drive || !RemoveUsbDrive(letter)) return u"IDS_USB_IN_USE";
    return platform::is_mount_point(drive->place) ? u"IDS_USB_MOUNTED" : u"IDS_USB_EJECTED";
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
    const auto table = drives();
    for (const Drive& drive : *table) {
        if (IsUsbDrive(drive.letter))
            list->AddItem(format(u"%c:  %s", drive.letter, drive.label), drive.letter);
    }
    list->SetCurSel(0);
    enable_ctrl(*this, u"IDC_OK", list->GetItemCount() > 0);
    if (list->GetItemCount() == 0) SetChildWndText(kNews, LoadStringW(u"IDS_USB_NONE"));
}

void EjectUsbPanel::OnOK() {
    const auto* const list = GetCtrl<ListBox>(kList);
    if (!list || list->GetCurSel() < 0 || ejecting_.joinable()) return;
    const char16_t letter = list->GetItemData(list->GetCurSel());
    enable_ctrl(*this, u"IDC_OK", false);
    enable_ctrl(*this, u"IDC_CANCEL", false);
    SetChildWndText(kNews, format(LoadStringW(u"IDS_USB_EJECTING"), letter));
    ejecting_ = platform::wait_for_thread<std::jthread>([window = m_hWnd, letter] {
        post_message(window, kMsgEjected, letter, as_param(eject(letter)));
    });
}

void EjectUsbPanel::OnCancel() {
    if (!ejecting_.joinable()) OkCancelPanel::OnCancel();
}

Param EjectUsbPanel::OnEjected(Param letter, Param text) {
    ejecting_ = {};
    enable_ctrl(*this, u"IDC_CANCEL", true);
    list_drives();
    SetChildWndText(kNews, format(LoadStringW(reinterpret_cast<const char16_t*>(text)),
                                  static_cast<char16_t>(letter)));
    return 0;
}

const MessageMap* EjectUsbPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_message(kMsgEjected, &EjectUsbPanel::OnEjected)}};
    return &map;
}

}  // namespace zn
