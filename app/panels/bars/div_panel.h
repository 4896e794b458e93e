// IDP_DIV: the buttons IDC_DIV_01 to IDC_DIV_16 for the divisions of the display, and where the
// skin has them IDC_DIV_CYCLE and IDC_DIV_FULL.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class DivPanel : public Panel {
 public:
    // Checks the division's button, and returns the previous division.
    int SetCurDiv(int division);
    int GetCurDiv() const { return division_; }
    // Shows the list IDC_DIV_LIST in place of the buttons, for where room is short.
    void SetDivDropMode(int on);

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    int OnCommand(CmdEvent* event) override;
    const CmdMap* GetCmdMap() const override;

 private:
    void OnServerInfo(Param info, Param);
    void show_choices();

    int division_ = 0;
    int largest_ = INT32_MAX;
    bool drop_mode_ = false;
};

DivPanel* GetDivPanel();  // null when the frame has none

}  // namespace zn
