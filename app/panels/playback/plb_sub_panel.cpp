#include "app/panels/playback/plb_sub_panel.h"

#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "client/media/processes/playback_process.h"
#include "gui/controls/buttons/button.h"
#include "gui/controls/fields/slider_ctrl.h"

namespace zn {
namespace {

constexpr char16_t kSpeed[] = u"IDC_PLB_SPEED", kFastest[] = u"IDC_PLB_FASTEST";
constexpr char16_t kVolume[] = u"IDC_PLB_VOL", kMute[] = u"IDC_PLB_MUTE";
constexpr int kStepsEachWay = 3, kSpeedOfStep = 2;
constexpr int kLoudest = 100;

}  // namespace

PlbSubPanel* GetPlbSubPanel() { return find_panel<PlbSubPanel>(u"IDP_PLB_SUB"); }

void PlbSubPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    if (auto* const slider = GetCtrl<SliderCtrl>(kSpeed)) {
        slider->SetRange(0, 2 * kStepsEachWay);
        slider->SetPos(kStepsEachWay);
    }
    volume_.SetVolType(VT_MASTER_OUT);
    volume_.SetCbFunc([](uint32_t, int, Param self) { record_of<PlbSubPanel>(self).show_volume(); },
                      as_param(this));
    for (const char16_t* control : {kVolume, kMute})
        enable_ctrl(*this, control, volume_.IsAvailable());
    show_volume();
}

const MessageMap* PlbSubPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {
                                    on_notify(kSliderMoving, kSpeed, &PlbSubPanel::OnSpeedSlid),
                                    on_command(kFastest, &PlbSubPanel::OnFastest),
                                    on_notify(kSliderMoving, kVolume, &PlbSubPanel::OnVolumeSlid),
                                    on_command(kMute, &PlbSubPanel::OnMute),
                                }};
    return &map;
}

const CmdMap* PlbSubPanel::GetCmdMap() const {
    static const CmdMap map{
        Panel::GetCmdMap(),
        {on_cmd(kCmdSlower, &PlbSubPanel::OnSlower), on_cmd(kCmdFaster, &PlbSubPanel::OnFaster)}};
    return &map;
}

// ---- The speed

int PlbSubPanel::GetSpeed() const { return fastest_ ? Pacer::kFastest : step_ * kSpeedOfStep; }

void PlbSubPanel::set_step(int step) {
    const int before = GetSpeed();
    step_ = std::clamp(step, -kStepsEachWay, kStepsEachWay);
    fastest_ = false;
    if (auto* const slider = GetCtrl<SliderCtrl>(kSpeed)) slider->SetPos(step_ + kStepsEachWay);
    if (GetSpeed() != before) tell_speed();
}

void PlbSubPanel::OnSpeedSlid(NMHDR*, Param*) {
    set_step(GetCtrl<SliderCtrl>(kSpeed)->GetPos() - kStepsEachWay);
}

void PlbSubPanel::OnFastest() {
    fastest_ = !fastest_;
    tell_speed();
}

void PlbSubPanel::tell_speed() {
    check_button(*this, kFastest, fastest_);
    SetChildWndText(u"IDC_PLB_SPEED_LBL",
                    fastest_ || step_ == 0
                        ? LoadStringW(u"IDS_PLB_SPEED")
                        : format(step_ > 0 ? u"× %d" : u"× 1/%d", std::abs(GetSpeed())));
    if (MdProcPlb* const process = current_ctx() ? current_ctx()->GetPlbMdProc() : nullptr)
        process->SetSpeed(GetSpeed());
    SendCmd(kCmdSpeedChanged, GetSpeed());
}

// ---- The volume

void PlbSubPanel::show_volume() {
    auto* const slider = GetCtrl<SliderCtrl>(kVolume);
    if (slider && volume_.IsAvailable())
        slider->SetPos(MulDiv(volume_.GetCurVol(), kLoudest, volume_.GetMaxVol()));
    if (auto* const button = GetCtrl<Button>(kMute)) button->SetIconState(volume_.IsMute());
}

void PlbSubPanel::OnVolumeSlid(NMHDR*, Param*) {
    volume_.SetCurVol(
        MulDiv(GetCtrl<SliderCtrl>(kVolume)->GetPos(), volume_.GetMaxVol(), kLoudest));
}

void PlbSubPanel::OnMute() {
    volume_.Enable(volume_.IsMute());
    show_volume();
}

}  // namespace zn
