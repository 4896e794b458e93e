#include "store/blockdb/core/align_timelines.h"

#include <algorithm>
#include <array>

#include "common/time/utime.h"
#include "platform/kernel/share_work.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/table_file_reader.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

// Records that lie further apart belong to two recordings.
constexpr int64_t kLongestPause = 3 * kSecond;

struct Recorded {
    utime start, end;
    uint32_t table;
    bool follows;  // what is before it on this storage; else another one had its turn
};

// Whether another table has pictures of the file's time.
bool takes_turns(const BDBStorage& storage, TableKey key, const TableFileDesc& desc) {
    return key.table != kAudioTable &&
           std::ranges::any_of(
               std::array{kFrameTable, kEventTable, kPrealarmTable}, [&](uint32_t table) {
                   const auto list =
                       table == key.table ? nullptr : storage.FindFileList({table, key.channel});
                   const auto other = list ? list->FindByTime(desc.first_time, true) : std::nullopt;
                   return other && other->first_time <= desc.last_time;
               });
}

void find_recorded(const BDBStorage& storage, TableKey key, utime since,
                   std::vector<Recorded>& found) {
    const auto list = storage.FindFileList(key);
    if (!list) return;
    struct File {
        TableFileDesc desc;
        bool follows;
    };
    std::vector<File> files;
    uint32_t before = 0;  // files are numbered through, on whatever storage they lie
    list->ForEach([&](const TableFileDesc& desc) {
        const bool follows = before == 0 || desc.file_id == before + 1;
        before = desc.file_id;
        if (is_valid(desc) && desc.last_time > since) files.push_back({desc, follows});
    });
    for (size_t i = 0; i < files.size(); i++) {
        const auto& [desc, follows] = files[i];
        // Only the newest files need a close look; a timeline that lacks more was lost.
        if (desc.first_time > since && i + 2 < files.size() && !takes_turns(storage, key, desc)) {
            found.push_back({desc.first_time, desc.last_time, key.table, follows});
            continue;
        }
        BDBTableFileReader file;
        if (file.Open(table_path(storage.path(), key, desc.file_id), desc) != kStoreOk) continue;
        for (const auto& run : file.Runs(since + 1, kLongestPause)) {
            found.push_back(
                {run.start, run.end, key.table, follows || run.start > desc.first_time});
        }
    }
}

// Makes the last span of its list longer, or follows it.
void add(BDBTimelineSlot& timeline, tagEXTTLItem span, bool follows) {
    const auto last = timeline.Last(span.kind & kRecAudio);
    if (follows && last && last->kind == span.kind && span.start - last->end <= kLongestPause) {
        span.start = last->start;
    } else if (last) {
        span.start = std::max(span.start, last->end + 1);
    }
    timeline.Add(span);
}

// Another event would have been saved with its first picture. Without any, nobody knows which it
// was.
tagEXTTLItem span_for(const Recorded& recorded, const std::optional<tagEXTTLItem>& last,
                      uint32_t channel) {
    tagEXTTLItem span{.channel = channel, .in_use = 1, .kind = kRecContinuous};
    if (recorded.table == kEventTable) span.kind = kRecMotion;
    if (recorded.table == kPrealarmTable) span.kind = kRecMotion | kRecPrealarm;
    if (last && table_of_kind(last->kind) == recorded.table) span = *last;
    span.start = recorded.start;
    span.end = recorded.end;
    return span;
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

void extend_pictures(BDBStorage& storage, uint32_t channel) {
    BDBTimelineSlot& timeline = *storage.Timeline(channel);
    const auto found =
        find_new(storage, channel, {kFrameTable, kEventTable, kPrealarmTable}, false);
    // Of the pre-alarm buffer only what leads up to an event.
    std::vector<Recorded> kept;
    for (auto recorded = found.rbegin(); recorded != found.rend(); ++recorded) {
        const bool leads_on = !kept.empty() && kept.back().table != kFrameTable &&
                              kept.back().start - recorded->end <= kLongestPause;
        if (recorded->table != kPrealarmTable || leads_on) kept.push_back(*recorded);
    }
    for (auto recorded = kept.rbegin(); recorded != kept.rend(); ++recorded) {
        add(timeline, span_for(*recorded, timeline.Last(false), channel), recorded->follows);
    }
}

// Sound is of the kind of its pictures, and goes when they do. Sound without pictures was kept for
// an event that did not come.
void extend_sound(BDBStorage& storage, uint32_t channel) {
    const std::vector<Recorded> found = find_new(storage, channel, {kAudioTable}, true);
    if (found.empty()) return;
    BDBTimelineSlot& timeline = *storage.Timeline(channel);
    const std::vector<tagEXTTLItem> pictures = timeline.Pictures(found.front().start - 1);
    for (const Recorded& sound : found) {
        auto with = std::ranges::lower_bound(pictures, sound.start, {}, &tagEXTTLItem::end);
        for (; with != pictures.end() && with->start <= sound.end; ++with) {
            add(timeline,
                {.start = std::max(sound.start, with->start),
                 .end = std::min(sound.end, with->end),
                 .channel = channel,
                 .in_use = 1,
                 .kind = sound_kind_of(with->kind)},
                sound.follows);
        }
    }
}

bool have_files_more(const BDBStorage& storage, uint32_t channel, utime last_picture) {
    return std::ranges::any_of(std::array{kFrameTable, kEventTable}, [&](uint32_t table) {
        const auto list = storage.FindFileList({table, channel});
        return list && list->LastTime() > last_picture;
    });
}

void load(BDBStorage& storage, uint32_t channel) {
    BDBTimelineSlot& timeline = *storage.Timeline(channel);
    if (!timeline.Load() && takes_files(channel_folder(storage.folder(), channel)) &&
        !timeline.Load()) {
        set_timeline_aside(storage.folder(), channel);  // a sector is lost, not the drive
    }
    // It may have come from its backup.
    if (timeline.Count() > 0 && !timeline.IsSaved()) storage.SaveTimeline(channel);
}

}  // namespace

void load_timelines(BDBStorage& storage) {
    constexpr unsigned kHelpers = 3;
    platform::share_work(kTimelineChannels, kHelpers,
                         [&](uint32_t channel) { load(storage, channel); });
}

void align_timelines(BDBStorage& storage, bool crashed) {
    if (crashed) load_timelines(storage);
    for (uint32_t channel = 0; channel < kTimelineChannels; channel++) {
        if (!crashed) {
            if (!have_files_more(storage, channel, find_last_picture(storage.path(), channel))) {
                continue;
            }
            load(storage, channel);
        }
        BDBTimelineSlot& timeline = *storage.Timeline(channel);
        const auto last = timeline.Last(false);
        if (!crashed && !have_files_more(storage, channel, last ? last->end : 0)) continue;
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
        extend_pictures(storage, channel);
        extend_sound(storage, channel);
        if (before == 0 && timeline.Count() == 0) continue;
        ensure_timeline(storage.folder(), channel);
        storage.SaveTimeline(channel);
    }
}

}  // namespace zn
