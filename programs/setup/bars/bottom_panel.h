// OK, Cancel and the keyboard on the screen. The frame does what they say, since keypads say it
// too. Beside them stands why a page is disabled.
#pragma once

#include "gui/controls/buttons/button.h"
#include "gui/engine/panels/panel.h"

namespace zn {

// Takes no focus from whoever wants to type.
class KeyboardButton : public Button {
 public:
    int OnMousePress(MouseEvent* event) override;
};

class BottomPanel : public Panel {
 public:
    int OnCommand(CmdEvent* event) override;
    void onIdleUpdUI() override;
};

}  // namespace zn
