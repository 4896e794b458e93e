#include "store/recdb/recording/record_clock.h"

#include <algorithm>

namespace zn {

utime RecordClock::time_of_picture(utime stamp) const {
    if (stamp > picture_ || stamp <= 0) return stamp;
    return picture_ + std::max<int64_t>(1, stamp_ ? (stamp - stamp_) / 2 : 0);
}

utime RecordClock::time_of_sound(utime stamp) const {
    if (stamp <= 0) return stamp;
    // After the clock has stepped back, pictures get later times than their stamps, and sound is
    // moved ahead by as much as the last picture. But it is not moved beyond that picture's time,
    // because a piece that began before the step still has a stamp from the old, later time.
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
