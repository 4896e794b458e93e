// A button for each camera, beside pages that edit one camera at a time. Tab stops at one of them,
// so that the page is not 32 stops away.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class CamBtnPanel : public Panel {
 public:
    void OnInit(InitEvent* event) override;
    // Shows as many buttons as there are cameras, and enables those that the user may see.
    void onIdleUpdUI() override;
    int OnCommand(CmdEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;  // the arrows go from button to button

 private:
    void set_stop(int camera);
};

}  // namespace zn
