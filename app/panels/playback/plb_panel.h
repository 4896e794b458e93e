// The buttons that play, step and stop.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class PlbPanel : public Panel {
 public:
    void onIdleUpdUI() override;
    int OnCommand(CmdEvent* event) override;
    const CmdMap* GetCmdMap() const override;

 private:
    void OnPause();
};

}  // namespace zn
