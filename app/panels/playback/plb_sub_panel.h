// How fast and how loud recordings are played.
#pragma once

#include "gui/engine/panels/panel.h"
#include "services/sound/vol_ctrl.h"

namespace zn {

class PlbSubPanel : public Panel {
 public:
    int GetSpeed() const;  // as Pacer::set_speed() takes it

    void OnInit(InitEvent* event) override;
    const MessageMap* GetMessageMap() const override;
    const CmdMap* GetCmdMap() const override;

 private:
    void set_step(int step);
    void tell_speed();
    void show_volume();
    void OnSlower() { set_step(step_ - 1); }
    void OnFaster() { set_step(step_ + 1); }
    void OnSpeedSlid(NMHDR*, Param*);
    void OnFastest();
    void OnVolumeSlid(NMHDR*, Param*);
    void OnMute();

    int step_ = 0;  // of the slider, from its middle
    bool fastest_ = false;
    VolCtrl volume_;
};

PlbSubPanel* GetPlbSubPanel();  // null when the frame has none

}  // namespace zn
