#include "programs/watch/playing/instant_recording.h"

#include "programs/watch/frame/frame.h"

namespace zn {

void toggle_instant_recording(WchFrame& frame) {
    frame.playback.back_to_live();
    const int camera = frame.screen.selected_camera().camera;
    AppCtx* const recorder = has_right(PMS_WATCH_IREC) ? frame.screen.ask_for_selection() : nullptr;
    if (!recorder || !recorder->IsUserPms(PMS_WATCH_IREC)) return;
    const bool on = !recorder->IsInstRecCam(camera);
    // Refuses a camera that is switched off: the recorder would remember the order, and record
    // whatever is connected there one day.
    if (on && recorder->GetCamState(camera) & kCameraOff) return;
    if (!recorder->GetSession()->SetInstRec(0, camera)) return;
    recorder->SetInstRecCam(camera, on);
    frame.screen.describe(*recorder, camera);
    frame.keypad.report_status();
}

}  // namespace zn
