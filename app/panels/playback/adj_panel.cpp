#include "app/panels/playback/adj_panel.h"

#include "app/panels/shared/panel_help.h"
#include "client/media/processes/playback_process.h"
#include "gui/controls/fields/slider_ctrl.h"

namespace zn {
namespace {

constexpr char16_t kSlider[] = u"IDC_ADJ_SLIDER";
constexpr int kMostLevel = 6;

constexpr std::pair<const char16_t*, uint32_t> kKinds[] = {
    {u"IDP_ADJ_BR", kAdjBrightness}, {u"IDP_ADJ_CO", kAdjContrast}, {u"IDP_ADJ_SH", kAdjSharpness}};

constexpr std::pair<const char16_t*, ZoomTool> kTools[] = {
    {u"IDC_ADJ_ZOOM_IN", kZoomIn}, {u"IDC_ADJ_ZOOM_OUT", kZoomOut}, {u"IDC_ADJ_MOVE", kZoomMove}};

bool shows_one_camera() { return GetAppSts()->IsQryMode() || GetAppSts()->IsFullView(); }

}  // namespace

// ---- A slider

void AdjSubPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    if (auto* const slider = GetCtrl<SliderCtrl>(kSlider)) {
        slider->SetRange(0, 2 * kMostLevel);
        slider->SetPos(kMostLevel);
    }
}

int AdjSubPanel::level() const {
    const auto* const slider = GetCtrl<SliderCtrl>(kSlider);
    return slider ? slider->GetPos() - kMostLevel : 0;
}

void AdjSubPanel::reset() {
    if (auto* const slider = GetCtrl<SliderCtrl>(kSlider)) slider->SetPos(kMostLevel);
    apply();
}

void AdjSubPanel::apply() {
    SetChildWndText(u"IDC_ADJ_VALUE", level() ? format(u"%+d", level()) : u"");
    MdProcPlb* const process = current_ctx() ? current_ctx()->GetPlbMdProc() : nullptr;
    for (const auto& [panel, kind] : kKinds) {
        if (process && GetWndId() == Id(panel)) process->SetImgAdjVal(kind, level());
    }
}

const MessageMap* AdjSubPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_notify(kSliderMoving, kSlider, &AdjSubPanel::OnSlid)}};
    return &map;
}

// ---- All sliders, and the tools

AdjPanel* GetAdjPanel() { return find_panel<AdjPanel>(u"IDP_ADJ"); }

int AdjPanel::GetImgAdjVal(uint32_t wanted) const {
    for (const auto& [panel, kind] : kKinds) {
        if (kind == wanted && GetCtrl<AdjSubPanel>(panel))
            return GetCtrl<AdjSubPanel>(panel)->level();
    }
    return 0;
}

ZoomTool AdjPanel::GetZoomState() const { return shows_one_camera() ? tool_ : kZoomNone; }

void AdjPanel::choose(ZoomTool chosen) {
    tool_ = chosen;
    for (const auto& [button, tool] : kTools) check_button(*this, button, tool == chosen);
}

void AdjPanel::onIdleUpdUI() {
    const bool usable = shows_one_camera();
    for (const auto& [button, tool] : kTools) enable_ctrl(*this, button, usable);
    for (const auto& [panel, kind] : kKinds) {
        if (const auto* const slider = GetCtrl<AdjSubPanel>(panel))
            enable_ctrl(*slider, kSlider, usable);
    }
    show_ctrl(*this, u"IDC_ADJ_HINT", !usable);
}

// A second click on a tool's button puts the tool down.
int AdjPanel::OnCommand(CmdEvent* event) {
    if (event->code != BN_CLICKED) return 0;
    for (const auto& [button, tool] : kTools) {
        if (event->id == Id(button)) return choose(tool == tool_ ? kZoomNone : tool), 1;
    }
    if (event->id != Id(u"IDC_ADJ_RESET")) return 0;
    for (const auto& [panel, kind] : kKinds) {
        if (auto* const slider = GetCtrl<AdjSubPanel>(panel)) slider->reset();
    }
    return 1;
}

}  // namespace zn
