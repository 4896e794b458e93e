// The page for video loss: what the recorder does when a camera loses its picture.
#pragma once

#include "config/records/cameras.h"
#include "config/records/events.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class HwrVlsPanel : public SetupPanel {
 public:
    HwrVlsPanel() : SetupPanel(PMS_SET_VLOSS) {}
    int UseCamBar() const override { return 1; }

 private:
    void show() override;
    void read() override;

    Edited<cfgSET_VLOSS> losses_{*this};
    Shown<cfgSET_CAMERA> cameras_{*this};
};

}  // namespace zn
