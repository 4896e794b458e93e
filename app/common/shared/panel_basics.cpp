#include "app/common/shared/panel_basics.h"

#include "gui/controls/buttons/button.h"

namespace zn {

void enable_ctrl(const SkinEngine& panel, ControlId id, bool on) {
    CWnd* const control = panel.GetWndItem(id);
    if (control && control->IsWindowEnabled() != on) control->EnableWindow(on);
}

void show_ctrl(const SkinEngine& panel, ControlId id, bool on) {
    CWnd* const control = panel.GetWndItem(id);
    if (control && bool(control->GetStyle() & WS_VISIBLE) != on)
        control->ShowWindow(on ? SW_SHOW : SW_HIDE);
}

void check_button(const SkinEngine& panel, ControlId id, bool on) {
    auto* const button = panel.GetCtrl<Button>(id);
    if (button && bool(button->GetCheck()) != on) button->SetCheck(on);
}

bool is_checked(const SkinEngine& panel, ControlId id) {
    const auto* const button = panel.GetCtrl<Button>(id);
    return button && button->GetCheck();
}

void OkCancelPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    SetResizing(0);
}

int OkCancelPanel::OnCommand(CmdEvent* event) {
    if (event->code == BN_CLICKED && event->id == Id(u"IDC_OK")) return OnOK(), 1;
    if (event->code == BN_CLICKED && event->id == Id(u"IDC_CANCEL")) return OnCancel(), 1;
    return Panel::OnCommand(event);
}

}  // namespace zn
