#include "app/panels/playback/plb_panel.h"

#include "app/panels/shared/panel_help.h"

namespace zn {
namespace {

constexpr std::pair<const char16_t*, uint32_t> kButtons[] = {
    {u"IDC_PLB_FIRST", kCmdFirst},        {u"IDC_PLB_STEP_BACK", kCmdStepBack},
    {u"IDC_PLB_PLAY_BACK", kCmdPlayBack}, {u"IDC_PLB_PLAY", kCmdPlay},
    {u"IDC_PLB_STOP", kCmdStop},          {u"IDC_PLB_STEP", kCmdStep},
    {u"IDC_PLB_LAST", kCmdLast},
};

// A search has its own stop button, so IDC_PLB_STOP is disabled while it runs.
bool may_send(uint32_t command) {
    const AppSts& status = *GetAppSts();
    return status.IsMdCon() && (command == kCmdStop ? !status.IsSearching() : status.is_idle());
}

}  // namespace

void PlbPanel::onIdleUpdUI() {
    for (const auto& [button, command] : kButtons) enable_ctrl(*this, button, may_send(command));
}

int PlbPanel::OnCommand(CmdEvent* event) {
    for (const auto& [button, command] : kButtons) {
        if (event->code == BN_CLICKED && event->id == Id(button) && may_send(command))
            return SendCmd(command), 1;
    }
    return 0;
}

const CmdMap* PlbPanel::GetCmdMap() const {
    static const CmdMap map{Panel::GetCmdMap(), {on_cmd(kCmdPause, &PlbPanel::OnPause)}};
    return &map;
}

void PlbPanel::OnPause() { SendCmd(kCmdStop); }

}  // namespace zn
