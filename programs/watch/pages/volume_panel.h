// IDP_VOLADJ: the volume and the mute switch of this PC's sound. Also shows changes that are made
// in other mixers.
#pragma once

#include "gui/engine/panels/panel.h"
#include "services/sound/vol_ctrl.h"

namespace zn {

class WchVolPanel : public Panel {
 public:
    void OnInit(InitEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void show_line();
    void OnSlid(NMHDR* notice, Param*);
    void OnMute();

    VolCtrl line_;
};

}  // namespace zn
