#include "programs/watch/pages/bottom_bar.h"

#include "app/panels/bars/div_panel.h"
#include "app/panels/shared/panel_help.h"
#include "gui/engine/layout/rsz_rule.h"

namespace zn {

const CmdMap* WchFuncPanel::GetCmdMap() const {
    static const CmdMap map{Panel::GetCmdMap(),
                            {on_cmd(kCmdServerInfo, &WchFuncPanel::OnServerInfo)}};
    return &map;
}

// A small recorder has fewer divisions: its camera buttons get the space of the missing ones.
void WchFuncPanel::OnServerInfo(Param info, Param) {
    constexpr int kMargin = 5, kGap = 4;
    RcRule divisions, cameras, last;
    if (record_of<tagServerInfo>(info).cameras != kSmallRecorder || !GetDivPanel() ||
        !GetRszRule(u"IDP_DIV", divisions) || !GetRszRule(u"IDP_CAMSNS", cameras) ||
        !GetDivPanel()->GetRszRule(u"IDC_DIV_09", last))
        return;
    divisions.right.SetValue(RcRuleToRect(last, {}).right + kMargin);
    cameras.left.SetValue(divisions.right.value() + kGap);
    SetRszRule(u"IDP_DIV", divisions);
    SetRszRule(u"IDP_CAMSNS", cameras);
    GetRszRule()->RecalcLayout(0);
}

void WchSnsPanel::onIdleUpdUI() {
    const AppCtx* const recorder = watched_recorder();
    for (int input = 0; input < std::ssize(ids_); ++input)
        enable_ctrl(*this, ids_[input], recorder && recorder->GetArmInState(input) == 1);
}

}  // namespace zn
