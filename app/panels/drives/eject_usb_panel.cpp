#include "app/panels/drives/eject_usb_panel.h"

#include "common/disks/usb_drive.h"
#include "gui/controls/lists/list_box.h"
#include "gui/engine/helpers/utilities.h"
#include "platform/disks/drives.h"

namespace zn {
namespace {

constexpr char16_t kList[] = u"IDC_USB_LIST", kNews[] = u"IDC_USB_MSG";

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
    if (!list || list->GetCurSel() < 0) return;
    const char16_t letter = list->GetItemData(list->GetCurSel());
    const WaitCursor waiting;
    const bool removed = RemoveUsbDrive(letter);
    list_drives();
    SetChildWndText(kNews,
                    format(LoadStringW(removed ? u"IDS_USB_EJECTED" : u"IDS_USB_IN_USE"), letter));
}

}  // namespace zn
