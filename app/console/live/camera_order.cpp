#include "app/console/live/camera_order.h"

#include "app/console/live/camera_bar.h"
#include "app/console/live/live_frame.h"
#include "app/panels/consoles/usual_division.h"
#include "media/core/model/md_proc.h"

namespace zn {

std::vector<UCAMID> cameras_of(const AppCtx& recorder) {
    std::vector<UCAMID> cameras;
    for (int camera = 0; camera < recorder.GetCamCount(); ++camera)
        cameras.push_back(camera_of(recorder, kProcWatch, camera));
    return cameras;
}

bool CameraOrder::holds() const {
    if (!current_ctx() || !current_ctx()->GetWchMdProc()) return true;
    for (const UCAMID& own : cameras_of(*current_ctx())) {
        UCAMID shown;
        frame_.screen.display().GetUCAMIDIndex(own.camera, shown);
        if (shown.camera != own.camera || recorder_of(shown) != current_ctx()) return false;
    }
    return true;
}

void CameraOrder::restore() {
    if (!GetAppSts()->IsLogined() || holds()) return;
    frame_.views.come_to_rest();
    std::vector<UCAMID> cameras = cameras_of(*current_ctx());
    cameras.resize(std::max<size_t>(cameras.size(), frame_.screen.default_division()));
    frame_.screen.assign(0, cameras);
    const int division = usual_division(*current_ctx(), current_ctx()->GetCamCount());
    frame_.on_divided(division);
    frame_.views.show_page(division, 0);
}

void CameraOrder::drop(const SvrItem& item, POINT on_screen) {
    MdDisp& display = frame_.screen.display();
    const AppCtx* const recorder =
        GetCtxMgr() ? GetCtxMgr()->GetCtx(ipkey(item.address, item.port)) : nullptr;
    if (!recorder || item.camera >= recorder->GetCamCount()) return;
    frame_.views.stop_cycling();
    const int position = display.GetPos(on_screen);
    if (position < 0) return;
    display.SetUnselPos();
    if (!display.IsLiveView(position)) frame_.on_back_to_live();

    if (item.camera < 0)
        return frame_.screen.assign(display.PosToIndex(0, position), cameras_of(*recorder));
    frame_.screen.assign_at(position, camera_of(*recorder, kProcWatch, item.camera));
    if (display.IsFullView()) frame_.views.select(position);
}

void CameraOrder::show() {
    if (auto* const label = find_panel<CameraLabelPanel>(u"IDP_CAM_LBL"))
        label->SetAllCamsShown(!GetAppSts()->IsLogined() || holds());
}

}  // namespace zn
