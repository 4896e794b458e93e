// A button for each camera, beside pages that edit one camera at a time.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class CamBtnPanel : public Panel {
 public:
    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;  // as many as there are, and only those that the user may see
    int OnCommand(CmdEvent* event) override;
};

}  // namespace zn
