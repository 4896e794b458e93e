#include "store/recdb/playback/span_walk.h"

#include <algorithm>
#include <cstring>

#include "common/time/utime.h"
#include "store/blockdb/timeline/time_range_list.h"

namespace zn {

namespace {

// A span begins and ends with a picture, unless it was cut: for the keep period, for a clock that
// was set back, or after a crash. Then it may reach this far beyond its pictures.
constexpr utime kLongestMargin = 3 * kSecond;

// When the sound of two recordings is at most this far apart on the timeline, the sound between
// them belongs to the first one. There may be some, because the timeline lets sound end with the
// last picture. For example, a copy has one picture a second: the last picture is from 10:00:01, a
// piece of sound from 10:00:02, and the next recording's sound begins at 10:00:03.
constexpr utime kLongestJoint = 2 * kSecond;

struct Place {
    int64_t number = 0;
    utime time = 0;
};

Place place_of(const BDBTableReader& table) {
    Place place;
    table.GetReadNumber(&place.number);
    table.GetReadTime(&place.time);
    return place;
}

// Skips damaged records, so that the records after them are not lost.
bool read_on(BDBTableReader& table, uint32_t result, bool forward) {
    while (result == kStoreShortRead) result = table.ReadNext(forward);
    return result == kStoreOk;
}

// Goes back to the key frame, because a picture that depends on others cannot be shown without
// them.
void go_to_key_frame(BDBTableReader& table) {
    const Place place = place_of(table);
    FrameHead head;
    if (!read_frame_head(table, &head) || head.key_number <= 0) return;
    if (head.key_number != place.number && table.SeekNumber(head.key_number, place.time, 0)) {
        table.SeekNumber(place.number, place.time, 0);
    }
}

}  // namespace

BDBTableReader* ChannelTables::Find(uint32_t kind) const {
    switch (table_of_kind(kind)) {
        case kFrameTable:
            return frame.get();
        case kPrealarmTable:
            return prealarm.get();
        case kAudioTable:
            return audio.get();
        case kEventTable:
            if (alarm && kind == kRecAlarm) return alarm.get();
            if (motion && (kind == kRecMotion || kind == kRecObjectWatch)) return motion.get();
            return event.get();
        default:
            return nullptr;
    }
}

bool read_frame_head(const BDBTableReader& table, FrameHead* head) {
    const uint8_t* data;
    uint32_t length;
    if (table.GetReadField(0, &data, &length) || length < sizeof(*head)) return false;
    memcpy(head, data, sizeof(*head));
    return true;
}

void SpanWalk::MissThis() {
    if (table()) Miss(place_of(*table()).time);
}

// Called after a read forward that found no record in `passed`, a part of the span. Notes whether
// something was missed there.
void SpanWalk::NoteMissed(const tagEXTTLItem& span, Stretch passed, bool to_the_end) {
    BDBTableReader& table = *tables_.Find(span.kind);
    const Stretch unread = table.TakeUnread().within(passed);
    if (!unread.empty()) Miss(unread.from);
    if (passed.empty()) return;

    // When the table has a gap inside the span, a file was deleted that the timeline still lists. A
    // gap that reaches beyond the span is normal for sound, which may begin later and end earlier
    // than its span. Only a long span without any sound lacks something.
    const auto is_long = [](const Stretch& part) { return part.to - part.from > kLongestMargin; };
    const Stretch all{span.start, span.end}, gap = table.FindGap(passed.from);
    const bool gone = !gap.empty() && all.holds(gap);
    const bool lacks_sound = gap.holds(all) && is_long(all);
    const bool lacks_pictures =
        gap.holds(all) || is_long(gap.within(all)) || (to_the_end && is_long(passed));
    if (gone || (sound_ ? lacks_sound : lacks_pictures)) Miss(passed.from);
}

bool SpanWalk::IsInside(const tagEXTTLItem& span, const BDBTableReader& table, bool forward) const {
    const utime time = place_of(table).time;
    if (!forward) return time >= span.start;
    if (!sound_ || time <= span.end) return time <= span.end;
    const tagEXTTLItem* next = timeline_.Next(span, true, true);
    return next && time < next->start && next->start - span.end <= kLongestJoint;
}

// Calls `read`, which goes to the next record in the given direction, and returns whether that
// record belongs to the span. Forwards, `read` must find the first record at or after `from`.
// Backwards, `from` is not used.
template <class Read>
bool SpanWalk::ReadInside(const tagEXTTLItem& span, utime from, bool forward, Read read) {
    BDBTableReader* table = tables_.Find(span.kind);
    if (!table) return false;
    table->TakeUnread();
    const bool found = read_on(*table, read(*table), forward) && IsInside(span, *table, forward);
    if (forward) NoteMissed(span, {from, found ? place_of(*table).time - 1 : span.end}, !found);
    return found;
}

bool SpanWalk::Enter(const tagEXTTLItem& span, utime time, bool forward) {
    const auto seek = [&](BDBTableReader& table) {
        return table.SeekTime(time, forward ? kReadForward : kReadBackward);
    };
    if (!ReadInside(span, time, forward, seek)) return false;
    span_ = span;
    return true;
}

uint32_t SpanWalk::Seek(utime time, bool forward) {
    span_.reset();
    for (auto span = timeline_.Find(time, forward, sound_); span;
         span = timeline_.Next(*span, forward, sound_)) {
        const utime nearest = forward ? std::max(time, span->start) : std::min(time, span->end);
        if (Enter(*span, nearest, forward)) return kStoreOk;
    }
    return kStoreNothingThere;
}

uint32_t SpanWalk::SeekNumber(int64_t number, utime time) {
    if (!span_) {
        const tagEXTTLItem* span = timeline_.Find(time, true, sound_);
        if (!span) return kStoreNotFound;
        span_ = *span;
    }
    if (!table()) return kStoreMissing;
    if (uint32_t result = table()->SeekNumber(number, time, 0)) return result;
    Refresh();
    return kStoreOk;
}

void SpanWalk::Refresh() {
    if (!table()) return;
    const tagEXTTLItem* span = timeline_.Find(place_of(*table()).time, true, sound_);
    if (span && tables_.Find(span->kind) == table()) span_ = *span;
}

uint32_t SpanWalk::Step(bool forward) {
    BDBTableReader* const left = table();
    if (!left) return kStoreMissing;
    const tagEXTTLItem span = *span_;
    const Place place = place_of(*left);
    const auto step = [&](BDBTableReader& table) { return table.ReadNext(forward); };
    if (ReadInside(span, place.time + 1, forward, step)) return kStoreOk;
    for (auto next = timeline_.Next(span, forward, sound_); next;
         next = timeline_.Next(*next, forward, sound_)) {
        if (!Enter(*next, forward ? next->start : next->end, forward)) continue;
        const bool goes_on = table() == left && place_of(*left).number == place.number + 1;
        if (forward && !goes_on) go_to_key_frame(*table());
        return kStoreOk;
    }
    left->SeekNumber(place.number, place.time, 0);
    return forward ? kStoreAtEnd : kStoreAtStart;
}

}  // namespace zn
