#include "store/blockdb/core/align_timelines.h"

#include <algorithm>

#include "common/time/utime.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table_file_reader.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

struct Recorded {
    utime start, end;
    uint32_t table;
};

void find_recorded(const BDBStorage& storage, TableKey key, utime since,
                   std::vector<Recorded>& found) {
    const auto list = storage.FindFileList(key);
    if (!list) return;
    const std::vector<TableFileDesc> files = list->All();
    for (size_t i = 0; i < files.size(); i++) {
        const TableFileDesc& desc = files[i];
        if (!is_valid(desc) || desc.last_time <= since) continue;
        // Only the newest files need a close look; a timeline that lacks more was lost.
        if (desc.first_time > since && i + 2 < files.size()) {
            found.push_back({desc.first_time, desc.last_time, key.table});
            continue;
        }
        BDBTableFileReader file;
        if (file.Open(table_path(storage.folder(), key, desc.file_id), desc) != kStoreOk) continue;
        for (const auto& run : file.Runs(since + 1, 3 * kSecond)) {
            found.push_back({run.start, run.end, key.table});
        }
    }
}

// What continues the last span within a minute belongs to it: so long a span may be unsaved.
tagEXTTLItem span_for(const Recorded& recorded, const std::optional<tagEXTTLItem>& last,
                      uint32_t channel) {
    if (last && table_of_kind(last->kind) == recorded.table &&
        recorded.start - last->end <= kMinute) {
        tagEXTTLItem longer = *last;
        longer.end = recorded.end;
        return longer;
    }
    uint32_t kind = kSpanContinuous;
    if (recorded.table == kEventTable) kind = kSpanMotion;
    if (recorded.table == kAudioTable) kind |= kSpanAudio;
    const utime free = last ? last->end + 1 : 0;
    return {.start = std::max(recorded.start, free),
            .end = recorded.end,
            .channel = channel,
            .in_use = 1,
            .kind = kind};
}

// What the files hold behind the end of the timeline.
std::vector<Recorded> find_new(BDBStorage& storage, uint32_t channel,
                               std::initializer_list<uint32_t> tables, bool sound) {
    const auto last = storage.Timeline(channel)->Last(sound);
    std::vector<Recorded> found;
    for (uint32_t table : tables) {
        find_recorded(storage, {table, channel}, last ? last->end : 0, found);
    }
    std::ranges::sort(found, {}, &Recorded::start);
    return found;
}

void extend(BDBStorage& storage, uint32_t channel) {
    BDBTimelineSlot& timeline = *storage.Timeline(channel);
    const auto pictures = find_new(storage, channel, {kFrameTable, kEventTable}, false);
    for (const Recorded& recorded : pictures) {
        timeline.Add(span_for(recorded, timeline.Last(false), channel));
    }
    // Sound without pictures was kept for an event that did not come.
    for (const Recorded& sound : find_new(storage, channel, {kAudioTable}, true)) {
        for (const Recorded& with : pictures) {
            const Recorded part{std::max(sound.start, with.start), std::min(sound.end, with.end),
                                kAudioTable};
            if (part.start > part.end) continue;
            timeline.Add(span_for(part, timeline.Last(true), channel));
        }
    }
}

}  // namespace

void align_timelines(BDBStorage& storage) {
    for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
        BDBTimelineSlot& timeline = *storage.Timeline(channel);
        const int before = timeline.Count();
        utime newest = 0;
        for (uint32_t table : {kFrameTable, kEventTable, kPrealarmTable, kAudioTable}) {
            const auto list = storage.FindFileList({table, channel});
            const utime first = list ? list->FirstTime() : 0;
            timeline.CutTable(table, first ? first : INT64_MAX);
            if (list) newest = std::max(newest, list->LastTime());
        }
        // A damaged span that ends in the future would keep all new ones off.
        if (newest) timeline.CutAll(newest + kSecond, true);
        extend(storage, channel);
        if (before == 0 && timeline.Count() == 0) continue;
        ensure_timeline(storage.folder(), channel);
        storage.SaveTimeline(channel);
    }
}

}  // namespace zn
