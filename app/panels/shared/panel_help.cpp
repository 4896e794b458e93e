#include "app/panels/shared/panel_help.h"

#include "gui/controls/buttons/button.h"
#include "gui/engine/layout/rule.h"
#include "gui/res/elements/windows.h"
#include "services/identity/app_id.h"

namespace zn {

AppCtx* current_ctx() { return GetCtxMgr() ? GetCtxMgr()->GetCurCtx() : nullptr; }

ZnSession* current_session() { return current_ctx() ? current_ctx()->GetSession() : nullptr; }

bool has_right(int right) { return current_ctx() && current_ctx()->IsUserPms(right); }

bool may_back_up() { return has_right(IsZnApp(kAppPlayback) ? PMS_PLB_BACKUP : PMS_WATCH_BACKUP); }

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

CSize panel_size(const char16_t* name) {
    const ResPanel* const element = find_panel_element(name);
    ResRcRule rule;
    return element && element->GetRsz(rule) ? CRect(RcRuleToRect(rule, {})).Size() : CSize();
}

int warn(const char16_t* text_id, uint32_t flags) {
    const int before = GetAppSts()->IsShowMsgBox();
    GetAppSts()->SetShowMsgBox(1);
    const int answer = MsgBox(LoadStringW(text_id), LoadStringW(u"IDS_WARNING"), flags);
    GetAppSts()->SetShowMsgBox(before);
    return answer;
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
