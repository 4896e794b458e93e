#include "store/blockdb/timeline/time_range_list.h"

#include <algorithm>
#include <bit>

#include "store/blockdb/results.h"

namespace zn {

uint32_t table_of_kind(uint32_t kind) {
    if (kind & kRecAudio) return kAudioTable;
    if (kind & kRecPrealarm) return kPrealarmTable;
    if (kind == kRecContinuous) return kFrameTable;
    return kind & kRecEvents && std::has_single_bit(kind) ? kEventTable : 0;
}

uint32_t sound_kind_of(uint32_t kind) {
    // A copied pre-alarm recording does not tell for which event it was, so this assumes motion.
    return kRecAudio | (kind == kRecPrealarm ? uint32_t{kRecMotion} : kind & ~kRecPrealarm);
}

uint32_t BDBTimeRangeList::Append(const tagEXTTLItem& item) {
    if (item.start <= 0 || item.end <= 0 || item.end < item.start) return kStoreBadArgument;
    const auto next = std::ranges::lower_bound(items_, item.start, {}, &tagEXTTLItem::end);
    if (next == items_.end() || item.end < next->start) {
        NoteChange(item.start);
        items_.insert(next, item);
        return kStoreOk;
    }
    tagEXTTLItem& last = items_.back();
    const bool follows = item.start == last.end && item.start != last.start;
    if (follows || item.kind != last.kind || item.end < last.end) return kStoreRefused;
    NoteChange(last.start);
    last.end = item.end;
    return kStoreOk;
}

int BDBTimeRangeList::CutAfter(utime time, const Predicate& accepts) {
    const auto first = std::ranges::upper_bound(items_, time, {}, &tagEXTTLItem::end);
    const auto gone = std::ranges::remove_if(first, items_.end(), [&](tagEXTTLItem& item) {
        if (!accepts(item.kind)) return false;
        NoteChange(item.start);
        if (item.start > time) return true;
        item.end = time;
        return false;
    });
    const auto count = static_cast<int>(gone.size());
    items_.erase(gone.begin(), gone.end());
    return count;
}

int BDBTimeRangeList::CutBefore(utime time, const Predicate& accepts) {
    const auto end = std::ranges::lower_bound(items_, time, {}, &tagEXTTLItem::start);
    const auto gone = std::ranges::remove_if(items_.begin(), end, [&](tagEXTTLItem& item) {
        if (!accepts(item.kind)) return false;
        NoteChange(item.start);
        if (item.end < time) return true;
        item.start = time;
        return false;
    });
    const auto count = static_cast<int>(gone.size());
    items_.erase(gone.begin(), gone.end());
    return count;
}

}  // namespace zn
