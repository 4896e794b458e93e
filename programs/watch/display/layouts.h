// Which camera has which view. The arrangement of each user who logs in is kept for the next time.
#pragma once

#include <string>

namespace zn {

class WchFrame;

class Layouts {
 public:
    explicit Layouts(WchFrame& frame) : frame_(frame) {}

    // Shows the arrangement of the current recorder's user. Without one, the cameras are in the
    // order of their numbers. Cycling goes on after a restart of the recorder.
    void load();
    // Ends cycling, replay and enlarged views. Then stores the arrangement for the user whose
    // layout was loaded.
    void save();

    void on_assigned();
    void on_divided(int division);  // the user or cycling shows a page with `division` views
    void follow_cameras();  // shows as many views as the cameras need, unless the user has chosen

 private:
    WchFrame& frame_;
    std::u16string user_;     // for whom save() stores the arrangement; empty: nobody
    std::u16string cycling_;  // the user whose cycling save() has ended
    int division_ = 0;        // the user's choice; 0: as many views as the cameras need
    int assignments_ = 0;
};

}  // namespace zn
