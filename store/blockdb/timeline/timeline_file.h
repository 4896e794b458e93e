// Reads and writes a channel's "TimeInfo.tlx" on one storage. The recorder saves it in place
// instead of replacing it, because players hold it open.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "store/blockdb/formats.h"

namespace zn {

std::u16string timeline_path(const std::u16string& storage, uint32_t channel);

// What a channel has recorded: each list in order of time, and no span overlaps the one before.
struct ChannelSpans {
    std::vector<tagEXTTLItem> pictures, sound;
};
// Merges both lists in the order in which the file has them: by start, and pictures before their
// sound.
std::vector<tagEXTTLItem> merge_spans(std::span<const tagEXTTLItem> pictures,
                                      std::span<const tagEXTTLItem> sound);

enum class TimelineState { kRead, kAbsent, kUnreadable };

// Reads the spans of a channel. When the file is gone, damaged or of another channel, its backup
// helps (timeline_repair.h). `is_whole` tells whether the file is known to hold just these spans.
// Returns kAbsent only when the storage is there, but has neither the file nor a backup with spans.
TimelineState read_timeline(const std::u16string& storage, uint32_t channel, ChannelSpans* spans,
                            bool* is_whole);
TimelineState read_timeline(const std::u16string& storage, uint32_t channel,
                            std::vector<tagEXTTLItem>* items);
bool is_timeline_intact(const std::u16string& storage, uint32_t channel);

// Makes the channel's folder and an empty timeline if they are missing.
bool ensure_timeline(const std::u16string& storage, uint32_t channel);
// Writes the file anew if it is damaged, with the spans that read_timeline finds.
bool mend_timeline(const std::u16string& storage, uint32_t channel);
// Renames a timeline that cannot be read. Its spans are then taken from its backup and the table
// files.
void set_timeline_aside(const std::u16string& storage, uint32_t channel);
// Brings the file to the disk. Recording never waits for that, because after a crash the table
// files tell what the timeline lacks.
void flush_timeline(const std::u16string& storage, uint32_t channel);
// Replaces the backup by the file, if the file is intact.
void back_up_timeline(const std::u16string& storage, uint32_t channel);

// Adds the digest to a file that was written without one. Calculating the digest takes as long as
// writing many pictures, and the file may change meanwhile. So `may_write` is asked afterwards
// whether the file is still the same.
void seal_timeline(const std::u16string& storage, uint32_t channel,
                   const std::function<bool()>& may_write);

class BDBTimelineWriter {
 public:
    // Keeps the first `kept` spans of the file, and writes `items` after them. When it keeps none,
    // it also writes the digest. The file must exist and have that many spans. Asks `is_there`
    // after it has opened the file, so that it never writes to another disk that was mounted at the
    // path.
    uint32_t Write(
        const std::u16string& storage, uint32_t channel, const std::vector<tagEXTTLItem>& items,
        const std::function<bool()>& is_there = [] { return true; }, uint32_t kept = 0);
};

}  // namespace zn
