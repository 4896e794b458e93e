#include "store/recdb/playback/timeline_set.h"

#include <algorithm>
#include <iterator>

#include "common/time/utime.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zn {

// The day starts a millisecond after midnight, because a span that ends at midnight belongs to the
// day before.
static utime day_start(utime time) {
    SYSTEMTIME day;
    utime_to_localstm(time, day);
    day.wHour = day.wMinute = day.wSecond = 0;
    day.wMilliseconds = 1;
    utime start = 0;
    localstm_to_utime(day, start, 1);
    return start;
}

void TimelineSet::LoadDay(const std::vector<std::u16string>& storages, uint32_t channel,
                          utime time) {
    Clear();
    const utime from = time ? day_start(time) : 0;
    for (const std::u16string& storage : storages) {
        std::vector<tagEXTTLItem> items;
        read_timeline(storage, channel, &items);
        for (const tagEXTTLItem& item : items) {
            if (item.end < from) continue;
            (item.kind & kRecAudio ? sound_ : pictures_).push_back(item);
        }
    }
    std::ranges::stable_sort(pictures_, {}, &tagEXTTLItem::start);
    std::ranges::stable_sort(sound_, {}, &tagEXTTLItem::start);
}

void TimelineSet::Clear() {
    pictures_.clear();
    sound_.clear();
}

const tagEXTTLItem* TimelineSet::Find(utime time, bool forward, bool sound) const {
    const auto& items = list(sound);
    auto later = std::ranges::upper_bound(items, time, {}, &tagEXTTLItem::start);
    if (later != items.begin() && (!forward || later[-1].end >= time)) return &later[-1];
    return forward && later != items.end() ? &*later : nullptr;
}

const tagEXTTLItem* TimelineSet::Next(const tagEXTTLItem& item, bool forward, bool sound) const {
    const auto& items = list(sound);
    if (forward) {
        auto later = std::ranges::upper_bound(items, item.start, {}, &tagEXTTLItem::start);
        return later == items.end() ? nullptr : &*later;
    }
    auto same = std::ranges::lower_bound(items, item.start, {}, &tagEXTTLItem::start);
    return same == items.begin() ? nullptr : &same[-1];
}

std::vector<tagEXTTLItem> TimelineSet::CopyRange(utime from, utime to, bool sound) const {
    std::vector<tagEXTTLItem> found;
    std::ranges::copy_if(list(sound), std::back_inserter(found), [&](const tagEXTTLItem& item) {
        return item.end >= from && item.start <= to;
    });
    return found;
}

}  // namespace zn
