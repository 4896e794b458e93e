// IDP_DEINT: lets the user choose how a recorded picture of two fields is shown. It stands in the
// side bar while there is such a picture in full view.
#pragma once

#include <optional>

#include "gui/engine/panels/panel.h"

namespace zn {

class MdDisp;

class DeintPanel : public Panel {
 public:
    // Shows or hides the panel. Whenever it appears or disappears, the filter is switched off.
    void offer(MdDisp& display, bool on);

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;

 private:
    bool offered_ = false;
};

// Shows or hides the main frame's panel, if it has one. Without a resolution code, the picture in
// full view decides.
void update_deint_panel(MdDisp& display, std::optional<uint16_t> resolution = {});

}  // namespace zn
