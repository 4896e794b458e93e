#include "programs/setup/bars/bottom_panel.h"

#include "app/panels/shared/panel_help.h"
#include "app/panels/status/commands.h"
#include "gui/engine/engine.h"
#include "programs/setup/bars/workspace_panel.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

int KeyboardButton::OnMousePress(MouseEvent* event) {
    const HWND typed_in = focus_window();
    const int taken = Button::OnMousePress(event);
    if (typed_in) set_focus(typed_in);
    return taken;
}

int BottomPanel::OnCommand(CmdEvent* event) {
    constexpr std::pair<const char16_t*, PanelCommand> kButtons[] = {
        {u"IDC_SET_OK", kCmdOk},
        {u"IDC_SET_CANCEL", kCmdCancel},
        {u"IDC_SET_VIRTUALKBD", kCmdKeyboard}};
    for (const auto& [button, command] : kButtons) {
        if (event->code == BN_CLICKED && event->id == Id(button)) return SendCmd(command), 1;
    }
    return Panel::OnCommand(event);
}

void BottomPanel::onIdleUpdUI() {
    Panel::onIdleUpdUI();
    const SetupPanel* const page = GetCurPage();
    SetChildWndText(u"IDC_SET_WHY_OFF", !page || page->is_allowed() ? u""
                                        : current_ctx() ? LoadStringW(u"IDS_SET_NO_RIGHT")
                                                        : LoadStringW(u"IDS_CONN_FAILED"));
}

}  // namespace zn
