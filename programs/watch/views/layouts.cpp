#include "programs/watch/views/layouts.h"

#include <utility>

#include "app/context/consoles/logins.h"
#include "app/context/lists/disp_info.h"
#include "media/core/model/md_proc.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/panels/bottom_bar.h"

namespace zn {
namespace {

std::vector<UCAMID> all_cameras(const AppCtx& recorder) {
    std::vector<UCAMID> cameras;
    for (int camera = 0; camera < recorder.GetCamCount(); ++camera)
        cameras.push_back(camera_of(recorder, kProcWatch, camera));
    return cameras;
}

}  // namespace

void Layouts::load() {
    const AppCtx* const recorder = current_ctx();
    if (!recorder || !recorder->GetWchMdProc()) return;
    tagUSER_DISP_INFO layout;
    layout.id = recorder->GetId();
    user_ = is_guest(recorder->GetId()) ? u"" : layout.id;

    std::vector<UCAMID> cameras = all_cameras(*recorder);
    const int usual = frame_.screen.default_division();
    if (DispInfo().LoadDispInfo(recorder->GetKey(), layout)) {
        for (size_t index = 0; index < cameras.size(); ++index)
            cameras[index].camera = layout.cams[index];
    }
    frame_.screen.assign(0, cameras);
    const bool fits = MdDisp::IsSupportedDiv(layout.div) && layout.div <= usual;
    frame_.views.show_page(fits ? layout.div : usual, layout.subpage);
}

void Layouts::save() {
    frame_.views.come_to_rest();
    const AppCtx* const recorder = current_ctx();
    tagUSER_DISP_INFO layout;
    layout.id = std::exchange(user_, {});
    if (!recorder || layout.id.empty()) return;

    const MdDisp& display = frame_.screen.display();
    layout.div = display.GetCurPageDiv();
    layout.page = display.GetCurPage();
    layout.subpage = display.GetCurSubPage();
    for (int index = 0; index < recorder->GetCamCount(); ++index) {
        UCAMID camera;
        display.GetUCAMIDIndex(index, camera);
        if (recorder_of(camera) == recorder) layout.cams[index] = camera.camera;
    }
    DispInfo().SaveDispInfo(recorder->GetKey(), layout);
}

bool Layouts::is_in_order() const {
    if (!current_ctx() || !current_ctx()->GetWchMdProc()) return true;
    for (const UCAMID& own : all_cameras(*current_ctx())) {
        UCAMID shown;
        frame_.screen.display().GetUCAMIDIndex(own.camera, shown);
        if (shown.camera != own.camera || recorder_of(shown) != current_ctx()) return false;
    }
    return true;
}

void Layouts::show_order() {
    if (auto* const label = find_panel<WchCamLblPanel>(u"IDP_CAM_LBL"))
        label->SetAllCamsShown(!GetAppSts()->IsLogined() || is_in_order());
}

void Layouts::put_in_order() {
    if (!GetAppSts()->IsLogined() || is_in_order()) return;
    frame_.views.come_to_rest();
    std::vector<UCAMID> cameras = all_cameras(*current_ctx());
    cameras.resize(std::max<size_t>(cameras.size(), frame_.screen.default_division()));
    frame_.screen.assign(0, cameras);
    frame_.views.show_page(frame_.screen.default_division(), 0);
}

void Layouts::drop(const SvrItem& item, POINT on_screen) {
    MdDisp& display = frame_.screen.display();
    const AppCtx* const recorder =
        GetCtxMgr() ? GetCtxMgr()->GetCtx(ipkey(item.address, item.port)) : nullptr;
    if (!recorder || item.camera >= recorder->GetCamCount()) return;
    frame_.views.stop_cycling();
    const int position = display.GetPos(on_screen);
    if (position < 0) return;
    display.SetUnselPos();
    if (!display.IsLiveView(position)) frame_.playback.back_to_live();

    if (item.camera < 0)
        return frame_.screen.assign(display.PosToIndex(0, position), all_cameras(*recorder));
    frame_.screen.assign_at(position, camera_of(*recorder, kProcWatch, item.camera));
    if (display.IsFullView()) frame_.views.select(position);
}

// The spot monitor follows the display, once that has been filled for the first time.
void Layouts::on_assigned() {
    const AppCtx* const local = GetCtxMgr() ? GetCtxMgr()->GetLocalCtx() : nullptr;
    if (assignments_ < int{kMostCameraPlaces}) ++assignments_;
    if (!local || assignments_ < int{kMostCameraPlaces}) return;
    std::vector<CAM_INFO> places;
    for (int position = 0; position < local->GetCamCount(); ++position) {
        const int camera = frame_.screen.camera_at(position).camera;
        places.push_back({static_cast<uint32_t>(camera < 0 ? position : camera),
                          static_cast<uint16_t>(position)});
    }
    local->GetSession()->SetSpotDispCam(places.size(), places.data());
}

}  // namespace zn
