#include "programs/watch/pages/volume_panel.h"

#include "app/panels/shared/panel_help.h"
#include "gui/controls/fields/slider_ctrl.h"

namespace zn {
namespace {

constexpr char16_t kSlider[] = u"IDC_WCH_VOL", kSwitch[] = u"IDC_WCH_MUTE";

}  // namespace

const MessageMap* WchVolPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_notify(kSliderReleased, kSlider, &WchVolPanel::OnSlid),
                                 on_command(kSwitch, &WchVolPanel::OnMute)}};
    return &map;
}

void WchVolPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    if (line_.SetVolType(VT_MASTER_OUT)) {
        line_.SetCbFunc([](uint32_t, int, Param self) { record_of<WchVolPanel>(self).show_line(); },
                        as_param(this));
    }
    show_line();
}

void WchVolPanel::show_line() {
    const bool sounds = line_.IsAvailable() && !line_.IsMute();
    enable_ctrl(*this, kSwitch, line_.IsAvailable());
    check_button(*this, kSwitch, sounds);
    enable_ctrl(*this, kSlider, sounds);
    auto* const slider = GetCtrl<SliderCtrl>(kSlider);
    if (!slider || !line_.IsAvailable()) return;
    slider->SetRange(line_.GetMinVol(), line_.GetMaxVol());
    slider->SetPos(line_.GetCurVol());
}

void WchVolPanel::OnSlid(NMHDR* notice, Param*) {
    line_.SetCurVol(reinterpret_cast<NMCTRL*>(notice)->index);
}

void WchVolPanel::OnMute() {
    line_.Enable(line_.IsMute());
    show_line();
}

}  // namespace zn
