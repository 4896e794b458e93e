// The page for alarms: the contacts, what happens when an alarm comes, and the outputs that it
// switches on.
#pragma once

#include "config/records/devices.h"
#include "config/records/events.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class HwrArmPanel : public SetupPanel {
 public:
    HwrArmPanel() : SetupPanel(PMS_SET_ARMIN) {}

    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void show() override;
    void read() override;
    void enable(bool on) override;

    void OnInput();
    void OnOutput();

    Edited<cfgSET_ARMIN> inputs_{*this};
    Edited<cfgSET_ARMOUT> outputs_{*this};
    Edited<cfgSET_EVT_ARMIN> events_{*this};
    int input_ = 0, output_ = 0;  // the contacts that are shown
};

}  // namespace zn
