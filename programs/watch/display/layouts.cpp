#include "programs/watch/display/layouts.h"

#include <utility>

#include "app/context/consoles/logins.h"
#include "app/context/lists/disp_info.h"
#include "programs/watch/frame/frame.h"

namespace zn {
namespace {

// The smallest division that shows all cameras in use, wherever the user has placed them.
int views_needed(LiveScreen& screen) {
    const auto is_used = [&](int index) {
        UCAMID camera;
        screen.display().GetUCAMIDIndex(index, camera);
        const AppCtx* const recorder = recorder_of(camera);
        return recorder && !(recorder->GetCamState(camera.camera) & (kCameraOff | kCameraCovert));
    };
    int views = screen.default_division();
    while (views > 1 && !is_used(views - 1)) --views;
    while (!MdDisp::IsSupportedDiv(views)) ++views;
    return views;
}

}  // namespace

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
    const bool fits =
        MdDisp::IsSupportedDiv(layout.div) && layout.div <= frame_.screen.default_division();
    division_ = fits ? layout.div : 0;
    frame_.screen.assign(0, cameras);
    frame_.views.show_page(fits ? layout.div : views_needed(frame_.screen), layout.subpage);
    if (!user_.empty() && user_ == std::exchange(cycling_, {})) frame_.views.toggle_cycling();
}

void Layouts::save() {
    cycling_ = GetAppSts()->IsCycling() ? user_ : u"";
    frame_.views.come_to_rest();
    const AppCtx* const recorder = current_ctx();
    tagUSER_DISP_INFO layout;
    layout.id = std::exchange(user_, {});
    if (!recorder || layout.id.empty()) return;

    const MdDisp& display = frame_.screen.display();
    layout.div = division_;
    layout.page = display.GetCurPage();
    layout.subpage = display.GetCurSubPage();
    for (int index = 0; index < recorder->GetCamCount(); ++index) {
        UCAMID camera;
        display.GetUCAMIDIndex(index, camera);
        if (recorder_of(camera) == recorder) layout.cams[index] = camera.camera;
    }
    DispInfo().SaveDispInfo(recorder->GetKey(), layout);
}

// Tells the recorder which camera is where, because its spot monitor follows the display. Waits for
// 16 assignments, after which the display of a recorder with 16 cameras has been filled once.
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

void Layouts::on_divided(int division) {
    if (division == division_) return;  // not a new choice: cycling also calls this for each page
    division_ = division == views_needed(frame_.screen) ? 0 : division;
}

void Layouts::follow_cameras() {
    MdDisp& display = frame_.screen.display();
    if (user_.empty() || division_ || display.IsFullView() || GetAppSts()->IsInstPlb()) return;
    const int needed = views_needed(frame_.screen);
    if (needed != display.GetCurPageDiv()) display.SetCurPageDiv(needed);
}

}  // namespace zn
