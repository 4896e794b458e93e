#include "programs/watch/display/layouts.h"

#include <utility>

#include "app/context/consoles/logins.h"
#include "app/context/lists/disp_info.h"
#include "app/panels/consoles/usual_division.h"
#include "programs/watch/frame/frame.h"

namespace zn {
void Layouts::load() {
    const AppCtx* const recorder = current_ctx();
    if (!recorder || !recorder->GetWchMdProc()) return;
    tagUSER_DISP_INFO layout;
    layout.id = recorder->GetId();
    user_ = is_guest(recorder->GetId()) ? u"" : layout.id;

    std::vector<UCAMID> cameras = cameras_of(*recorder);
    if (DispInfo().LoadDispInfo(recorder->GetKey(), layout)) {
        for (size_t index = 0; index < cameras.size(); ++index)
            cameras[index].camera = layout.cams[index];
    }
    frame_.screen.assign(0, cameras);
    const bool fits =
        MdDisp::IsSupportedDiv(layout.div) && layout.div <= frame_.screen.default_division();
    frame_.views.show_page(fits ? layout.div : usual_division(*recorder, recorder->GetCamCount()),
                           layout.subpage);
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
