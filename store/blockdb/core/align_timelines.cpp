#include "store/blockdb/core/align_timelines.h"

#include <algorithm>
#include <array>

#include "common/time/utime.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/table/table_file_reader.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

// Records that lie further apart belong to two recordings.
constexpr int64_t kLongestPause = 3 * kSecond;
// In a longer pause, pictures may have gone to another table.
constexpr int64_t kLongestStep = kSecond;

struct Recorded {
    utime start, end;
    uint32_t table;
    // False when another storage was recorded to between this recording and the one before it.
    bool follows;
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
    // The number of the file before. All storages share the numbers of a table's files, so a gap
    // may mean that another storage was recorded to in between.
    uint32_t before = 0;
    list->ForEach([&](const TableFileDesc& desc) {
        const bool follows = before == 0 || desc.file_id == before + 1;
        before = desc.file_id;
        // The recording threads put new files onto the timeline themselves.
        const bool is_new = desc.first_time > storage.recorded_until;
        if (is_valid(desc) && desc.last_time > since && !is_new) files.push_back({desc, follows});
    });
    for (size_t i = 0; i < files.size(); i++) {
        const auto& [desc, follows] = files[i];
        // Reads the records only of the two newest files, of a file that is partly on the timeline,
        // and of files that take turns with those of another table. Each other file gets a single
        // span, because reading all recordings would take too long. Such files are missing on the
        // timeline only when it was damaged or lost.
        if (desc.first_time > since && i + 2 < files.size() && !takes_turns(storage, key, desc)) {
            found.push_back({desc.first_time, desc.last_time, key.table, follows});
            continue;
        }
        BDBTableFileReader file;
        if (file.Open(table_path(storage.path(), key, desc.file_id), desc) != kStoreOk) continue;
        const int64_t pause = key.table == kAudioTable ? kLongestPause : kLongestStep;
        for (const auto& run : file.Runs(since + 1, pause)) {
            found.push_back(
                {run.start, run.end, key.table, follows || run.start > desc.first_time});
        }
    }
}

// Adds a span. When the recording only went on, the last span of pictures or of sound becomes
// longer instead.
void add(BDBTimelineSlot& timeline, tagEXTTLItem span, bool follows) {
    const auto last = timeline.Last(span.kind & kRecAudio);
    if (follows && last && last->kind == span.kind && span.start - last->end <= kLongestPause) {
        span.start = last->start;
    } else if (last) {
        span.start = std::max(span.start, last->end + 1);
    }
    timeline.Add(span);
}

// Makes the span for a recording that the timeline lacks. An event's span is saved with its first
// picture. So if the timeline's last span is of the same table, the recording is no new event, and
// gets that span's kind. Otherwise an event is shown as motion, because nobody knows what it was.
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

// Finds recordings that are newer than the last span on the timeline.
std::vector<Recorded> find_new(const BDBStorage& storage, uint32_t channel,
                               std::initializer_list<uint32_t> tables,
                               const std::optional<tagEXTTLItem>& last) {
    std::vector<Recorded> found;
    for (uint32_t table : tables) {
        find_recorded(storage, {table, channel}, last ? last->end : 0, found);
    }
    std::ranges::sort(found, {}, &Recorded::start);
    return found;
}

void extend_pictures(const BDBStorage& storage, uint32_t channel, BDBTimelineSlot& timeline) {
    const auto found = find_new(storage, channel, {kFrameTable, kEventTable, kPrealarmTable},
                                timeline.Last(false));
    // Keeps only those parts of the pre-alarm buffer that lead up to an event.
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

// Adds sound with the kind of its pictures, so that it is deleted with them. Leaves out sound
// without pictures: it was kept for an event that did not come.
void extend_sound(const BDBStorage& storage, uint32_t channel, BDBTimelineSlot& timeline) {
    const auto found = find_new(storage, channel, {kAudioTable}, timeline.Last(true));
    if (found.empty()) return;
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
        const auto last = list ? list->FindByTime(storage.recorded_until, false) : std::nullopt;
        return last && last->last_time > last_picture;
    });
}

void align(const BDBStorage& storage, uint32_t channel, BDBTimelineSlot& timeline) {
    const auto last = timeline.Last(false);
    if (!storage.has_crashed && !have_files_more(storage, channel, last ? last->end : 0)) return;
    for (uint32_t table : {kFrameTable, kEventTable, kPrealarmTable, kAudioTable}) {
        const auto list = storage.FindFileList({table, channel});
        const utime first = list ? list->FirstTime() : 0;
        timeline.CutTable(table, first ? first : INT64_MAX);
    }
    // A damaged span that ends in the future would keep all new ones off the timeline.
    if (storage.recorded_until) timeline.CutAll(storage.recorded_until + kSecond, true);
    extend_pictures(storage, channel, timeline);
    extend_sound(storage, channel, timeline);
}

}  // namespace

void load_timeline(BDBStorage& storage, uint32_t channel) {
    BDBTimelineSlot& timeline = *storage.Timeline(channel);
    if (storage.has_failed() || timeline.is_loaded()) return;
    int before = 0;
    const auto load = [&] {
        return timeline.Load([&](BDBTimelineSlot& found) {
            before = found.Count();
            align(storage, channel, found);
        });
    };
    if (!load() && takes_files(channel_folder(storage.folder(), channel)) && !load()) {
        set_timeline_aside(storage.folder(), channel);  // a sector is lost, not the drive
        load();
    }
    if (before + timeline.Count() > 0 && !timeline.IsSaved()) storage.SaveTimeline(channel);
}

}  // namespace zn
