// The choices below the tool bar's backup button: IDP_IBAK_DROP in the watch console, IDP_BAK_DROP
// in the playback console. A click closes the panel and sends the command to its notify window by
// WM_COMMAND.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class BakDropPanel : public Panel {
 public:
    BakDropPanel() : Panel(1) {}

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    int OnCommand(CmdEvent* event) override;
    void OnOK() override {}
    void OnCancel() override;
};

}  // namespace zn
