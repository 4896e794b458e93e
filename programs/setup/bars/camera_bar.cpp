#include "programs/setup/bars/camera_bar.h"

#include "app/common/shared/panel_basics.h"
#include "app/panels/status/app_sts.h"
#include "media/records/camera_count.h"
#include "programs/setup/bars/workspace_panel.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {
namespace {

constexpr int kButtons = kMostCameras, kColumns = 2;

uint32_t button_of(int camera) { return Id(platform::format(u"IDC_CAM_%02d", camera + 1).c_str()); }

}  // namespace

void CamBtnPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    onIdleUpdUI();
}

void CamBtnPanel::onIdleUpdUI() {
    Panel::onIdleUpdUI();
    if (!holds_window(m_hWnd, focus_window())) set_stop(GetAppSts()->GetCurCamId());
    for (int camera = 0; camera < kButtons; ++camera) {
        const uint32_t button = button_of(camera);
        show_ctrl(*this, button, camera < setup_line().GetCamCount());
        enable_ctrl(*this, button, may_see_camera(camera));
        check_button(*this, button, camera == GetAppSts()->GetCurCamId());
    }
}

void CamBtnPanel::set_stop(int camera) {
    RemAllTabOrder();
    AddTabOrder(button_of(camera));
}

int CamBtnPanel::OnKeyPress(KeyEvent* event) {
    const int by = event->key == VK_LEFT    ? -1
                   : event->key == VK_RIGHT ? 1
                   : event->key == VK_UP    ? -kColumns
                   : event->key == VK_DOWN  ? kColumns
                                            : 0;
    if (!by) return Panel::OnKeyPress(event);
    int camera = 0;
    while (camera < kButtons && button_of(camera) != window_id(event->window)) ++camera;
    if (camera == kButtons) return 1;
    for (camera += by; camera >= 0 && camera < setup_line().GetCamCount(); camera += by) {
        if (!may_see_camera(camera)) continue;
        set_stop(camera);
        return FocusEnd(false), 1;
    }
    return 1;
}

int CamBtnPanel::OnCommand(CmdEvent* event) {
    for (int camera = 0; camera < kButtons; ++camera) {
        if (event->code != BN_CLICKED || event->id != button_of(camera)) continue;
        set_stop(camera);  // otherwise Tab would lead back to the camera before
        if (SetupPanel* const page = GetCurPage()) page->SelCam(camera);
        return 1;
    }
    return Panel::OnCommand(event);
}

}  // namespace zn
