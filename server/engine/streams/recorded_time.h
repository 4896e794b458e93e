// Makes the times that consoles send usable, and finds what was recorded between two times.
#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "common/time/utime.h"
#include "store/blockdb/formats.h"

namespace zn {

class RecordingStore;

constexpr utime kEndOfCalendar = 9999 * 365 * kDay;

// A peer may send any number. This makes it a time with which dates and differences can be
// computed.
constexpr utime within_calendar(utime time) { return std::clamp<utime>(time, 0, kEndOfCalendar); }

// The spans of pictures and of sound that overlap the range. std::nullopt when the camera has no
// timeline, or `from` is after `to`.
using Spans = std::vector<tagEXTTLItem>;
std::optional<Spans> recorded_spans(const RecordingStore& store, int camera, utime from, utime to);

}  // namespace zn
