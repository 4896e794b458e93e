#include "store/recdb/queries/timeline_queries.h"

#include <algorithm>

#include "common/time/utime.h"
#include "platform/text/format.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/blockdb/results.h"
#include "store/blockdb/timeline/time_range_list.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zn {

namespace {

using Items = std::vector<tagEXTTLItem>;
using Storages = std::vector<std::u16string>;

constexpr size_t kItemsAround = 2;

Storages storages_of(const DB_ALLOC_ITEM* drives) {
    Storages storages;
    for (uint32_t i = 0; drives && i < drives->count; i++) {
        const DB_ALLOC_ITEM& drive = drives[i];
        if (!drive.in_use) continue;
        const std::u16string folder(drive.folder,
                                    std::ranges::find(drive.folder, u'\0') - drive.folder);
        storages.push_back(platform::format(u"%c:\\%s", drive.letter, folder));
    }
    return storages;
}

// The spans that overlap the range, and a few on each side.
Items select(const Items& items, utime from, utime to) {
    if (items.empty()) return {};
    const auto reaching = std::ranges::find_if(items, [&](const auto& i) { return i.end >= from; });
    const auto later = std::ranges::upper_bound(items, to, {}, &tagEXTTLItem::start);
    const size_t first = std::min<size_t>(reaching - items.begin(), items.size() - 1);
    const size_t last = std::max<size_t>(later - items.begin(), 1) - 1;
    // When the range lies in a gap, `first` comes after `last`.
    const auto [low, high] = std::minmax(first, last);
    const size_t end = std::min(high + 1 + kItemsAround, items.size());
    return {items.begin() + (low - std::min(low, kItemsAround)), items.begin() + end};
}

tagEXTTLItem* hand_over(const Items& items, uint32_t& count) {
    count = static_cast<uint32_t>(items.size());
    if (items.empty()) return nullptr;
    auto array = new tagEXTTLItem[items.size()];
    std::ranges::copy(items, array);
    return array;
}

template <class Accepts>
bool any_span(const Storages& storages, uint32_t channel, Accepts accepts) {
    return std::ranges::any_of(storages, [&](const std::u16string& storage) {
        Items items;
        read_timeline(storage, channel, &items);
        return std::ranges::any_of(items, accepts);
    });
}

int has_whole_span(const Storages& storages, uint32_t channel, utime from, utime to) {
    return from != to && any_span(storages, channel, [&](const tagEXTTLItem& item) {
               return item.start >= from && item.end <= to;
           });
}

// When each day of a month begins, the first one at `from`, and when the last one ends.
std::vector<utime> days_of_month(utime from, const TIME_ZONE_INFORMATION* zone) {
    TIME_ZONE_INFORMATION own_zone;
    if (!zone) {
        gettimezoneinformation(&own_zone);
        zone = &own_zone;
    }
    std::vector<utime> days{from};
    SYSTEMTIME date;
    utimetostm(&from, zone, &date);
    for (int count = GetDayCount(date.wYear, date.wMonth); count > 0; count--) {
        date.wDay++;  // may go beyond the month's end
        utime day = 0;
        stmtoutime(&date, zone, &day, 1);
        days.push_back(day);
    }
    return days;
}

void add_recorded_days(const std::u16string& storage, uint32_t channel,
                       const std::vector<utime>& days, uint32_t& recorded) {
    Items items;
    read_timeline(storage, channel, &items);
    for (const tagEXTTLItem& item : items) {
        for (size_t day = 0; day + 1 < days.size(); day++) {
            const bool overlaps = item.start < days[day + 1] && item.end >= days[day];
            recorded |= uint32_t{overlaps} << day;
        }
    }
}

}  // namespace

// --- Timelines ----------------------------------------------------------------------------------

uint32_t GetTimelineInfo(uint32_t channel, const char16_t* storage, utime from, utime to,
                         uint32_t& count, tagEXTTLItem** items) {
    if (!storage || from == to || !items) return kStoreBadArgument;
    *items = nullptr;
    count = 0;
    Items found;
    if (read_timeline(storage, channel, &found) != TimelineState::kRead) return kStoreCannotOpen;
    *items = hand_over(select(found, from, to), count);
    return *items ? kStoreOk : kStoreShortRead;
}

uint32_t GetTimelineInfo(uint32_t channel, const DB_ALLOC_ITEM* drives, utime from, utime to,
                         uint32_t& count, tagEXTTLItem** items) {
    Items all;
    for (const std::u16string& storage : storages_of(drives)) {
        Items found;
        if (from != to) read_timeline(storage, channel, &found);
        const Items selected = select(found, from, to);
        all.insert(all.end(), selected.begin(), selected.end());
    }
    std::ranges::stable_sort(all, {}, &tagEXTTLItem::start);
    *items = hand_over(all, count);
    return kStoreOk;
}

void ZNBDELETEA(tagEXTTLItem* items) { delete[] items; }
void ZNBDELETE(tagEXTTLItem* item) { delete item; }

int iSortProc(const void* a, const void* b) {
    const tagEXTTLItem* const first = *static_cast<const tagEXTTLItem* const*>(a);
    const tagEXTTLItem* const second = *static_cast<const tagEXTTLItem* const*>(b);
    if (!first || !second) return -1;
    return (first->start > second->start) - (first->start < second->start);
}

// --- Days and periods ---------------------------------------------------------------------------

int IsRecDay(uint32_t channel, const char16_t* storage, utime from, utime to) {
    return storage && has_whole_span({storage}, channel, from, to);
}

int IsRecDay(uint32_t channel, const DB_ALLOC_ITEM* drives, utime from, utime to) {
    return has_whole_span(storages_of(drives), channel, from, to);
}

uint32_t GetRecDay(const DB_ALLOC_ITEM* drives, utime from, utime to,
                   const TIME_ZONE_INFORMATION* zone) {
    if (from == to) return 0;
    const std::vector<utime> days = days_of_month(from, zone);
    uint32_t recorded = 0;
    for (const std::u16string& storage : storages_of(drives)) {
        for (uint32_t channel = 0; channel < kPartitionsPerTable; channel++) {
            add_recorded_days(storage, channel, days, recorded);
        }
    }
    return recorded;
}

int IsRecDay(uint32_t channel, const char16_t* storage, utime from, utime to, uint32_t& days,
             const TIME_ZONE_INFORMATION* zone) {
    if (storage && from != to) add_recorded_days(storage, channel, days_of_month(from, zone), days);
    return 0;
}

std::vector<RecordedSpan> GetMissingSpans(uint32_t channel, const Storages& storages,
                                          const std::map<uint32_t, utime>& first_times,
                                          std::vector<RecordedSpan> recorded, utime from,
                                          utime to) {
    Items there;
    for (const std::u16string& storage : storages) {
        Items items;
        read_timeline(storage, channel, &items);
        for (tagEXTTLItem& item : items) {
            const auto first = first_times.find(table_of_kind(item.kind));
            if (first != first_times.end()) item.start = std::max(item.start, first->second);
            if (!(item.kind & kRecAudio) && item.start <= item.end) there.push_back(item);
        }
    }
    std::ranges::sort(there, {}, &tagEXTTLItem::start);
    std::ranges::sort(recorded, {}, &RecordedSpan::start);

    constexpr utime kAfterCrash = 3 * kSecond;  // a power cut may cost that much
    std::vector<RecordedSpan> missing;
    auto next = there.begin();
    for (const RecordedSpan& span : recorded) {
        if (span.end <= from || span.start > to) continue;
        utime covered = span.start;
        bool any = false;
        const auto miss = [&](utime until) {
            const bool counts = !any || until - covered > kAfterCrash;
            if (counts && until > from && covered <= to)
                missing.push_back({covered, until, span.kind, span.drive});
        };
        while (next != there.end() && next->end < span.start) ++next;
        for (auto item = next; item != there.end() && item->start <= span.end; ++item) {
            any = true;
            miss(item->start);
            covered = std::max(covered, utime{item->end});
        }
        miss(span.end);
    }
    return missing;
}

void GetRecordedPeriod(const char16_t* storage, utime& first, utime& last) {
    if (!storage) return;
    getcurutime(&first);
    last = 0;
    for (uint32_t channel = 0; channel < kPartitionsPerTable; channel++) {
        Items items;
        read_timeline(storage, channel, &items);
        for (const tagEXTTLItem& item : items) {
            first = std::min(first, utime{item.start});
            last = std::max(last, utime{item.end});
        }
    }
}

void GetRecordedPeriod(const DB_ALLOC_ITEM* drives, utime& first, utime& last) {
    first = last = 0;
    for (const std::u16string& storage : storages_of(drives)) {
        utime storage_first, storage_last;
        GetRecordedPeriod(storage.c_str(), storage_first, storage_last);
        first = first ? std::min(first, storage_first) : storage_first;
        last = std::max(last, storage_last);
    }
}

int IsDbDataExist(const DB_ALLOC_ITEM* drives, uint64_t channels, utime from, utime to) {
    if (from == to) return 0;
    const Storages storages = storages_of(drives);
    for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
        if (!(channels >> channel & 1)) continue;
        const bool found = any_span(storages, channel, [&](const tagEXTTLItem& item) {
            return item.end >= from && item.start <= to;
        });
        if (found) return 1;
    }
    return 0;
}

// --- Crashes ------------------------------------------------------------------------------------

int CheckCrashTimeline(const char16_t* storage) {
    if (!storage || !StorageLock(storage).held()) return 0;
    for (uint32_t i = 0; i < kPartitionsPerTable; i++) mend_timeline(storage, i);
    return 1;
}

int CheckCrashTimeline(const DB_ALLOC_ITEM* drives) {
    for (const std::u16string& storage : storages_of(drives)) CheckCrashTimeline(storage.c_str());
    return drives != nullptr;
}

void CpyTimelineBakFile(const char16_t* storage) {
    for (uint32_t i = 0; storage && i < kPartitionsPerTable; i++) back_up_timeline(storage, i);
}

void CpyTimelineBakFile(const DB_ALLOC_ITEM* drives) {
    for (const std::u16string& storage : storages_of(drives)) CpyTimelineBakFile(storage.c_str());
}

}  // namespace zn
