// What can be done with the picture that is shown: keep it, print it, enlarge it, mark its time.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class SubOpPanel : public Panel {
 public:
    void onIdleUpdUI() override;
    int OnCommand(CmdEvent* event) override;
};

}  // namespace zn
