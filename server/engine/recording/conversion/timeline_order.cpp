// The previous version could write a timeline's spans in any order; readers search them by time.
#include <algorithm>
#include <map>
#include <utility>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/recording/conversion/converter.h"
#include "store/blockdb/files/paths.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/blockdb/files/table/record_walk.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zn {

namespace {

// A schema begins with its version and ends with it.
bool has_known_schema(const std::u16string& storage) {
    FileIO file;
    StoreFileHead head;
    uint32_t end_mark;
    return file.Open((storage + u"\\dbschema.dat").c_str(), kFileRead | kShareAll) &&
           file.ReadAt(0, &head, sizeof head) == sizeof head &&
           file.ReadAt(file.GetFileSize64() - sizeof end_mark, &end_mark, sizeof end_mark) &&
           head.version == end_mark && (head.version & kOldestFileVersion);
}

// The spans in the order of the file, without those that have no times.
std::vector<tagEXTTLItem> read_spans(const std::u16string& path) {
    FileIO file;
    TimelineHead head;
    if (!file.Open(path.c_str(), kFileRead | kShareAll) ||
        file.Read(&head, sizeof head) != sizeof head) {
        return {};
    }
    const uint32_t room = (file.GetFileSize32() - sizeof head) / sizeof(tagEXTTLItem);
    std::vector<tagEXTTLItem> spans(head.count ? std::min(head.count, room) : room);
    const uint32_t bytes = spans.size() * sizeof(tagEXTTLItem);
    if (bytes == 0 || file.Read(spans.data(), bytes) != bytes) return {};
    std::erase_if(spans, [](const tagEXTTLItem& span) { return span.start <= 0 || span.end <= 0; });
    return spans;
}

bool is_sound(const tagEXTTLItem& span) { return span.kind & kRecAudio; }

bool is_in_order(const std::vector<tagEXTTLItem>& spans) {
    utime starts[2] = {};  // of pictures and of sound
    return std::ranges::all_of(spans, [&](const tagEXTTLItem& span) {
        return std::exchange(starts[is_sound(span)], span.start) < span.start;
    });
}

// Sorts the spans. When two spans of pictures begin together, or two of sound, only the first
// stays. It gets the later end of the two, unless they are pictures of different kinds.
std::vector<tagEXTTLItem> in_order(const std::vector<tagEXTTLItem>& spans) {
    std::map<std::pair<utime, bool>, tagEXTTLItem> by_start;
    for (const tagEXTTLItem& span : spans) {
        tagEXTTLItem& kept = by_start.try_emplace({span.start, is_sound(span)}, span).first->second;
        if (is_sound(span) || kept.kind == span.kind) kept.end = std::max(kept.end, span.end);
    }
    std::vector<tagEXTTLItem> sorted;
    for (const auto& [start, span] : by_start) sorted.push_back(span);
    return sorted;
}

void repair(const std::u16string& storage, uint32_t channel) {
    const std::u16string path = timeline_path(storage, channel);
    const std::vector<tagEXTTLItem> spans = read_spans(path);
    // A timeline that a crash has damaged is left to the store, which mends it better.
    if (is_in_order(spans) || !is_timeline_intact(storage, channel)) return;
    const std::u16string copy = channel_folder(storage, channel) + u"\\backup_TimeInfo.tlx";
    if (!fs_is_exist(copy.c_str()) && !fs_cpy_file(path.c_str(), copy.c_str())) return;
    BDBTimelineWriter().Write(storage, channel, in_order(spans));
}

}  // namespace

void repair_unsorted_timelines(std::span<const DB_ALLOC_ITEM> drives) {
    for (const DB_ALLOC_ITEM& drive : drives) {
        if (!drive.in_use || !is_present(drive)) continue;
        const std::u16string storage = storage_path(drive);
        const StorageLock lock(storage);
        if (!lock.held() || !has_known_schema(storage)) continue;
        for (uint32_t channel = 0; channel < kTimelineChannels; channel++) repair(storage, channel);
    }
}

}  // namespace zn
