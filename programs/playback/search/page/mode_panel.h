// IDP_QRY_MODE: a button for each of the five searches.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class QryModePanel : public Panel {
 public:
    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    void onIdleUpdUI() override;
    const CmdMap* GetCmdMap() const override;

 private:
    void select(Param type, Param = 0);  // a SearchType; only while the console is idle
};

}  // namespace zn
