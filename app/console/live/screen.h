// The display with the media processes that feed it: a camera's stream runs while it is on the
// screen. The consoles of a PC take turns with the screen, so the display can be given up and taken
// back.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "client/media/display/display.h"

namespace zn {

class LiveFrame;

// The recorder whose process delivers that camera; null for none.
AppCtx* recorder_of(const UCAMID& camera);
// The camera's id in the recorder's media process of this kind, an MdProcType.
UCAMID camera_of(const AppCtx& recorder, uint32_t kind, int camera);

class LiveScreen {
 public:
    explicit LiveScreen(LiveFrame& frame) : frame_(frame) {}

    MdDisp& display() { return display_; }

    bool create();
    void place();  // after the window has moved or changed its size
    // Adapts the divisions and the panels to the number of cameras of this PC's recorder. Only for
    // a console that shows this recorder.
    void fit_to_recorder();
    int default_division() const { return default_division_; }
    // Chooses the plate that is shown in place of all pictures: the logo, or "not connected" when
    // the recorder is not. False when that plate is chosen already.
    bool show_connection(bool connected);

    // The camera in a view, or an empty id when the view is empty.
    UCAMID camera_at(int position) const;
    UCAMID selected_camera() const { return camera_at(display_.GetSelPos()); }
    UCAMID full_view_camera() const { return camera_at(display_.GetFullViewPos()); }
    // The recorder of the selected camera. When no camera is selected, asks the user to select one
    // and returns null.
    AppCtx* ask_for_selection() const;

    // Assigns the cameras to consecutive slots of the page. An empty id empties its slot.
    void assign(int first_index, const std::vector<UCAMID>& cameras);
    void assign_at(int position, const UCAMID& camera);
    // Updates what the display shows of a camera from the recorder's context.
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
    bool connected_ = true;  // as show_connection() was told last
};

}  // namespace zn
