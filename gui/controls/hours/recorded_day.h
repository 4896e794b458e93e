// One local day, and what each camera has recorded in it. Times are kept to the millisecond and
// placed by their distance from midnight, so a day may have 23 or 25 hours.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "common/types.h"

namespace zn {

// Types 0 to 7 are the recording kinds 0x01 to 0x80, by the number of their bit.
constexpr int kTmlnContinuous = 0, kTmlnPreAlarm = 8, kTmlnAudio = 9, kTmlnTypeCount = 10;

class RecordedDay {
 public:
    static constexpr int8_t kNothing = -1;

    // Sets the day in which `time` lies, and removes all spans if that is another day than before.
    void set_day(utime time);
    utime start() const { return start_; }
    utime last() const { return last_; }  // the day's last millisecond
    double hours() const;
    utime clamped(utime time) const;
    // The time of this day at which the clock shows the same as at `time`, which may lie on another
    // day.
    utime at_same_clock(utime time) const;

    void set_rows(int count) { rows_.resize(count); }
    // Adds a span, cut to the day. False when there is no such row or type, or the end is before
    // the start.
    bool add(int row, utime start, utime end, int type);
    void clear();
    int span_count(int row) const;
    // The first and last time at which the rows whose bits are set have video; sound doesn't count.
    // False when these rows have no video.
    bool extent(uint64_t rows, utime& first, utime& last) const;

    // These convert times to columns and back, for a picture of the day that is `width` pixels
    // wide.
    int column_of(utime time, int width) const;
    utime time_at(int column, int width) const;
    // The type that each column shows: events lie over continuous recording, and no span is too
    // short to be seen.
    void draw_video(int row, std::span<int8_t> columns) const;
    void draw_audio(int row, std::span<int8_t> columns) const;

 private:
    struct Span {
        int32_t start, end;  // ms from midnight
    };
    void draw_type(int row, int type, std::span<int8_t> columns) const;

    utime start_ = 0, last_ = 0;
    std::vector<std::array<std::vector<Span>, kTmlnTypeCount>> rows_;
};

}  // namespace zn
