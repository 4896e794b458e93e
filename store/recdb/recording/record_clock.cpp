#include "store/recdb/recording/record_clock.h"

#include <algorithm>

namespace zn {

utime RecordClock::time_of_picture(utime stamp) const {
    if (stamp > picture_ || stamp <= 0) return stamp;
    return picture_ + std::max<int64_t>(1, stamp_ ? (stamp - stamp_) / 2 : 0);
}

utime RecordClock::time_of_sound(utime stamp) const {
    if (stamp <= 0) return stamp;
    // For example, the clock has stepped back from 10:05 to 10:00. A picture stamped 10:00 then
    // gets the time 10:05, and sound is moved by the same 5 minutes. But sound that began before
    // the step is stamped 10:05 already, and must not get 10:10. So sound is moved at most to the
    // last picture's time.
    if (stamp_ && picture_ > stamp_)
        stamp = std::min(stamp + (picture_ - stamp_), std::max(stamp, picture_));
    return std::max(stamp, sound_ + 1);
}

void RecordClock::take_picture(utime stamp) {
    picture_ = time_of_picture(stamp);
    stamp_ = stamp;
}

void RecordClock::go_back_to(utime time) {
    picture_ = std::min(picture_, time);
    sound_ = std::min(sound_, time);
    stamp_ = 0;
}

}  // namespace zn
