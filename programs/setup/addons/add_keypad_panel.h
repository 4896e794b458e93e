// The page for control keypads: what each drives, and its serial line.
#pragma once

#include "config/records/devices.h"
#include "programs/setup/page/setup_panel.h"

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
    int keypad_ = 0;  // the one that is shown
};

}  // namespace zn
