// Which cameras the display shows, and in which division: those selected on the timeline while
// playing back, and one of them while searching.
#pragma once

#include <algorithm>

#include "common/types.h"
#include "media/records/media_info.h"

namespace zn {

class MdDisp;
class PlbFrame;

class Views {
 public:
    explicit Views(PlbFrame& frame) : frame_(frame) {}

    // Derives the default division from the number of cameras of this PC's recorder, once that
    // number is known.
    void take_server_info();
    int default_division() const { return default_division_; }
    // The number of views for a sequence, which shows successive pictures of one camera side by
    // side. It stays as it was before the search until the user chooses another, but is at least 4.
    int sequence_division() const { return std::max(saved_division_, 4); }
    // The position that is shown alone, as by a double click or the division 1; -1 for none. In
    // the search mode always 0.
    int close_up() const;
    bool has_one_view() const;
    void SetDiv(int division);

    void ReassignSelCams();  // the display gets exactly the cameras selected on the timeline

    // ---- The user's commands
    void choose_division(int division);  // choosing the present one turns to the next cameras
    void begin_anew();                   // with the first cameras, in the default division
    void follow_cameras();               // a camera has come into use, or gone out of it
    void choose_camera(int camera);      // its row has been clicked
    void show_camera(int camera);        // nothing changes when it is shown already
    void show_selection();
    void keep_a_selection();
    void toggle_mode();  // between playing back and searching
    bool enter_full_view(int position);
    void leave_full_view();

    void show_recorder();  // the timeline has the cameras of another recorder now
    // Drops what a search has found: it may be of another day than the timeline shows now, or of a
    // camera that is hidden now.
    void follow_timeline();

    // ---- The display's events
    void on_mode(int mode);
    void on_full_view();
    void on_division(int division);
    void on_format(const UCAMID& camera, uint16_t resolution);

 private:
    MdDisp& display() const;
    void turn_page(int division);
    void select_for_search(int camera);
    void lay_out_search();
    void renew_search();
    void SetQryMode(bool on);

    PlbFrame& frame_;
    int default_division_ = 16, saved_division_ = 16;
    bool knows_default_ = false;
};

// Divides the cameras into groups of `size`. Returns the group after the selected one, or the first
// if there is none.
uint64_t next_camera_group(uint64_t selected, int size, int camera_count);

}  // namespace zn
