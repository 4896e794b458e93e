#include "programs/setup/bars/camera_bar.h"

#include "app/common/shared/panel_basics.h"
#include "app/panels/status/app_sts.h"
#include "programs/setup/bars/workspace_panel.h"
#include "programs/setup/page/cameras.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {
namespace {

constexpr int kButtons = 32;

uint32_t button_of(int camera) { return Id(platform::format(u"IDC_CAM_%02d", camera + 1).c_str()); }

}  // namespace

void CamBtnPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    onIdleUpdUI();
}

void CamBtnPanel::onIdleUpdUI() {
    Panel::onIdleUpdUI();
    for (int camera = 0; camera < kButtons; ++camera) {
        const uint32_t button = button_of(camera);
        show_ctrl(*this, button, camera < setup_line().GetCamCount());
        enable_ctrl(*this, button, may_see_camera(camera));
        check_button(*this, button, camera == GetAppSts()->GetCurCamId());
    }
}

int CamBtnPanel::OnCommand(CmdEvent* event) {
    for (int camera = 0; camera < kButtons; ++camera) {
        if (event->code != BN_CLICKED || event->id != button_of(camera)) continue;
        if (SetupPanel* const page = GetCurPage()) page->SelCam(camera);
        return 1;
    }
    return Panel::OnCommand(event);
}

}  // namespace zn
