#include "programs/setup/bars/bottom_panel.h"

#include "app/panels/status/commands.h"
#include "gui/engine/engine.h"

namespace zn {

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

}  // namespace zn
