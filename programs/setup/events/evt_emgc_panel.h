// The page for emergencies: whose motion, objects and lost pictures, and which alarm inputs, must
// not be missed.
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
