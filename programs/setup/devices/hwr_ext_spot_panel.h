// The page for the two spot monitors, each of which shows its cameras in turn.
#pragma once

#include "config/records/devices.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class HwrExtSpotPanel : public SetupPanel {
 public:
    HwrExtSpotPanel() : SetupPanel(PMS_SET_EXTOUT) {}

    int OnNotify(NotifyEvent* event) override;
    int OnCommand(CmdEvent* event) override;

 private:
    void prepare() override;
    void show() override;
    void read() override;

    Edited<cfgSET_EXTOUT> outputs_{*this};
};

}  // namespace zn
