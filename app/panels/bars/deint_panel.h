// IDP_DEINT: lets the user choose how a recorded picture of two fields is shown. It lies over the
// display's corner while there is such a picture in full view.
#pragma once

#include <optional>

#include "gui/engine/panels/panel.h"

namespace zn {

class MdDisp;

class DeintPanel : public Panel {
 public:
    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
};

// Opens, moves or closes the main frame's panel; opening and closing switch the filter off.
// Without a resolution code, that of the picture in full view counts.
void update_deint_panel(MdDisp& display, std::optional<uint16_t> resolution = {});

}  // namespace zn
