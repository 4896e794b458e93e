// The times under which one camera's pictures and sound are kept. They never go back, whatever the
// machine's clock does: files and timelines are searched by time, and a record with an earlier time
// than the one before could not be found.
//
// After a step back, time runs at half speed until the clock has caught up. So nothing is lost or
// deleted, and after twice the length of the step the times are true again.
#pragma once

#include "common/types.h"

namespace zn {

class RecordClock {
 public:
    // The last times that the camera has in the database; 0 for none.
    RecordClock(utime picture, utime sound) : picture_(picture), sound_(sound) {}

    utime time_of_picture(utime stamp) const;
    utime time_of_sound(utime stamp) const;
    utime last_picture() const { return picture_; }
    // Called when a picture or a piece of sound was recorded.
    void take_picture(utime stamp);
    void take_sound(utime stamp) { sound_ = time_of_sound(stamp); }
    // Called when everything after this time is deleted.
    void go_back_to(utime time);

 private:
    utime picture_, sound_;
    utime stamp_ = 0;  // of the last picture, by the machine's clock
};

}  // namespace zn
