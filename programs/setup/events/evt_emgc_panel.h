// The page for emergencies: the alarm inputs, and the cameras whose motion, objects or lost
// pictures must not be missed.
#pragma once

#include "config/records/events.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class EvtEmgcPanel : public SetupPanel {
 public:
    EvtEmgcPanel() : SetupPanel(PMS_SET_EMGC) {}

 private:
    void show() override;
    void read() override;

    Edited<cfgSET_EMGC> emergencies_{*this};
};

}  // namespace zn
