// Which views are on the screen: divisions and their pages, cycling, one view alone, full screen.
//
// A camera that is to be shown alone may come from another page, so it borrows the first view.
// Afterwards that view gets its own camera back.
#pragma once

#include <optional>

#include "app/context/recorders/app_ctx.h"
#include "client/media/display/display.h"

namespace zn {

class LiveFrame;

class LiveViews {
 public:
    explicit LiveViews(LiveFrame& frame) : frame_(frame) {}

    void show_page(int division, int sub_page);
    // For the user's choice. If this division is shown already, turns to its next page.
    void divide(int division);

    void toggle_cycling();
    void stop_cycling();
    void cycle();

    void set_full_screen(bool on);

    void select(int position);
    void enlarge_view(POINT on_screen);
    void enlarge_camera(int camera);
    void restore();

    // Shows the camera of an event alone for a while.
    void begin_event_view(const AppCtx& recorder, int camera, uint32_t milliseconds);
    void end_event_view();

    // Ends cycling, replay and enlarged views, and clears the selection. Call this before the user
    // or the recorder changes.
    void come_to_rest();

    // The display's events
    void on_changed();
    void on_selection();
    void on_paged();
    void on_full_view();

 private:
    struct Borrowed {
        int index;
        UCAMID own;
    };

    MdDisp& display() const;
    void show_alone(const UCAMID& camera);
    void give_back();

    LiveFrame& frame_;
    std::optional<Borrowed> borrowed_;
};

}  // namespace zn
