#include "programs/setup/devices/hwr_ext_spot_panel.h"

#include "app/panels/shared/panel_help.h"
#include "app/panels/shared/value_field.h"
#include "gui/controls/cameras/cam_sel_ctrl.h"
#include "platform/files/root.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/list_items.h"

namespace zn {
namespace {

constexpr struct {
    const char16_t* cameras;
    ValueField seconds;
} kMonitors[] = {
    {u"IDC_SPOT1_CAM_CAMSEL", {u"IDC_SPOT1_DWELLTIME", u"IDC_SPOT1_DWELLTIME_EDIT", 1, 60}},
    {u"IDC_SPOT2_CAM_CAMSEL", {u"IDC_SPOT2_DWELLTIME", u"IDC_SPOT2_DWELLTIME_EDIT", 1, 60}}};

}  // namespace

void HwrExtSpotPanel::prepare() {
    for (const auto& monitor : kMonitors) {
        if (auto* const cells = GetCtrl<CamSelCtrl>(monitor.cameras)) cells->SetColCount(4);
    }
    const std::string file = platform::root_folder() + "/outputs";
    SetChildWndText(u"IDC_SPOT_NOTE", format(LoadStringW(u"IDS_SPOT_NOTE"), file));
}

void HwrExtSpotPanel::show() {
    for (int i = 0; i < static_cast<int>(std::size(kMonitors)); ++i) {
        const cfgSET_SPOT& spot = outputs_->spots.get(i);
        show_cameras(*this, kMonitors[i].cameras, spot.cbCam);
        show_value(*this, kMonitors[i].seconds, spot.uDwellTime);
    }
}

void HwrExtSpotPanel::read() {
    for (int i = 0; i < static_cast<int>(std::size(kMonitors)); ++i) {
        const ValueField& field = kMonitors[i].seconds;
        cfgSET_SPOT spot = outputs_->spots.get(i);
        read_cells(*this, kMonitors[i].cameras, spot.cbCam);
        const int shown = std::clamp<int>(spot.uDwellTime, field.least, field.most);
        const int seconds = value_of(*this, field, shown);
        if (seconds != shown) spot.uDwellTime = static_cast<uint16_t>(seconds);
        put_item(outputs_->spots, i, spot);
    }
}

int HwrExtSpotPanel::OnNotify(NotifyEvent* event) {
    for (const auto& monitor : kMonitors) follow_slider(*this, monitor.seconds, *event);
    return SetupPanel::OnNotify(event);
}

int HwrExtSpotPanel::OnCommand(CmdEvent* event) {
    for (const auto& monitor : kMonitors) follow_edit(*this, monitor.seconds, *event);
    return SetupPanel::OnCommand(event);
}

}  // namespace zn
