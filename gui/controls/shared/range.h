// A position between two ends, both included, as sliders and progress bars have one.
#pragma once

#include <algorithm>
#include <cstdint>

namespace zn {

class Range {
 public:
    int least() const { return least_; }
    int most() const { return most_; }
    int position() const { return position_; }
    int64_t span() const { return int64_t{most_} - least_; }

    // When `most` is below `least`, the range has only `least`.
    void set_ends(int least, int most) {
        least_ = least;
        most_ = std::max(least, most);
        move_to(position_);
    }
    void move_to(int64_t position) { position_ = clamped(position); }
    int clamped(int64_t position) const {
        return static_cast<int>(std::clamp<int64_t>(position, least_, most_));
    }

    // For a range that is laid along a line of `length`. place_of() returns how far from the line's
    // beginning a position lies, rounded down. position_at() returns the position nearest to a
    // place.
    int place_of(int position, int length) const {
        return span() ? static_cast<int>((int64_t{position} - least_) * length / span()) : 0;
    }
    int position_at(int place, int length) const {
        if (length <= 0) return least_;
        return clamped(least_ + (std::clamp(place, 0, length) * span() + length / 2) / length);
    }

 private:
    int least_ = 0, most_ = 100, position_ = 0;
};

}  // namespace zn
