// Which camera has which view. Each user's arrangement is kept for the next time.
#pragma once

#include <string>

namespace zn {

class WchFrame;

class Layouts {
 public:
    explicit Layouts(WchFrame& frame) : frame_(frame) {}

    // That of the current recorder's user, or the cameras in their order.
    void load();
    // Brings the views to rest, and keeps what they show for the user whose layout was loaded.
    void save();

    void on_assigned();
    void on_divided(int division);  // by the user
    void follow_cameras();          // with as many views as they need, unless the user has chosen

 private:
    WchFrame& frame_;
    std::u16string user_;  // empty while there is nothing to save
    int division_ = 0;     // that the user has chosen; 0 for the usual one
    int assignments_ = 0;
};

}  // namespace zn
