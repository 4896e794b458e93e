// The bar with OK, Cancel and the button for the keyboard on the screen. The frame carries out what
// they ask for, because keypads ask for it, too. Beside them stands why a page is disabled.
#pragma once

#include "gui/controls/buttons/button.h"
#include "gui/engine/panels/panel.h"

namespace zn {

// A button that leaves the focus where the user types.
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
