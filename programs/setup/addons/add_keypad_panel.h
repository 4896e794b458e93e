// The page for control keypads: what each drives, and its serial line.
#pragma once

#include "config/records/devices.h"
#include "config/records/ptz.h"
#include "programs/setup/page/setup_panel.h"
#include "services/packets/status_bodies.h"

namespace zn {

class AddKeypadPanel : public SetupPanel {
 public:
    AddKeypadPanel() : SetupPanel(PMS_SET_KEYPAD) {}

    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void request() override;
    void show() override;
    void read() override;
    void enable(bool on) override;

    void enable_line();
    void OnKeypad();
    void OnUse();
    void OnReset();

    Edited<cfgSET_KEYPAD> keypads_{*this};
    Shown<cfgSET_PTZ_CAM> ptz_{*this};
    Shown<cfgSET_POS_SETTING_LIST> tills_{*this};
    PKB_GET_COMPORT_RSP ports_;
    int keypad_ = 0;  // the one that is shown
};

}  // namespace zn
