// The display with the media processes that feed it: a camera's stream runs while it is on the
// screen. The consoles of a PC take turns at this, so it can be given up and taken back.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "client/media/display/display.h"

namespace zn {

class LiveFrame;

// The recorder whose process delivers that camera; null for none.
AppCtx* recorder_of(const UCAMID& camera);
// Of the recorder's MdProcType.
UCAMID camera_of(const AppCtx& recorder, uint32_t kind, int camera);

class LiveScreen {
 public:
    explicit LiveScreen(LiveFrame& frame) : frame_(frame) {}

    MdDisp& display() { return display_; }

    bool create();
    void place();  // after the window has moved
    // To the number of cameras of this PC's recorder, also the panels; for a console that shows it.
    void fit_to_recorder();
    int default_division() const { return default_division_; }
    // On the plate that stands in for all pictures. False when it says so already.
    bool show_connection(bool connected);

    // None where a view is empty.
    UCAMID camera_at(int position) const;
    UCAMID selected_camera() const { return camera_at(display_.GetSelPos()); }
    UCAMID full_view_camera() const { return camera_at(display_.GetFullViewPos()); }
    // The recorder of the selected camera. Without one the user is asked to select, and it is null.
    AppCtx* ask_for_selection() const;

    // To consecutive slots of the page. None empties one.
    void assign(int first_index, const std::vector<UCAMID>& cameras);
    void assign_at(int position, const UCAMID& camera);
    // Shows anew what the recorder's context says of the camera.
    void describe(const AppCtx& recorder, int camera);

    void attach(AppCtx& recorder, uint32_t kind);
    void detach(AppCtx& recorder);
    void switch_media(const MdsPair& change);
    void on_mode(int mode);

    void give_up();
    void take_back();

 private:
    void start_media(const MdsMap& cameras);

    LiveFrame& frame_;
    MdDisp display_;
    int default_division_ = 16;
    bool connected_ = true;  // as it is shown
};

}  // namespace zn
