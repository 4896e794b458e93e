// A channel's "TimeInfo.tlx" on one storage. The recorder changes it in place while players hold it
// open, so it is never replaced.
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
// Both in the order in which they are written: by start, and pictures before their sound.
std::vector<tagEXTTLItem> merge_spans(std::span<const tagEXTTLItem> pictures,
                                      std::span<const tagEXTTLItem> sound);

enum class TimelineState { kRead, kAbsent, kUnreadable };

// The spans of a file. One whose digest does not hold, that is of another channel or gone, is read
// with the help of its backup (timeline_repair.h), and then `is_whole` is false. kAbsent only when
// the storage is there, and the file is not and has left no spans in a backup.
TimelineState read_timeline(const std::u16string& storage, uint32_t channel, ChannelSpans* spans,
                            bool* is_whole);
TimelineState read_timeline(const std::u16string& storage, uint32_t channel,
                            std::vector<tagEXTTLItem>* items);
bool is_timeline_intact(const std::u16string& storage, uint32_t channel);

// The channel's folder and an empty timeline, where they are missing.
bool ensure_timeline(const std::u16string& storage, uint32_t channel);
// Writes a file whose digest does not hold anew, with the spans that read_timeline finds.
bool mend_timeline(const std::u16string& storage, uint32_t channel);
// Renames one that cannot be read, so that its backup and the table files take its place.
void set_timeline_aside(const std::u16string& storage, uint32_t channel);
// Brings the file to the disk. While recording it is not waited for: after a crash the table files
// tell what is missing.
void flush_timeline(const std::u16string& storage, uint32_t channel);
// Only an intact file takes the place of the backup.
void back_up_timeline(const std::u16string& storage, uint32_t channel);

// Gives a file its digest that was written without. Takes as long as many pictures; only then
// `may_write` is asked whether the file is still the same.
void seal_timeline(const std::u16string& storage, uint32_t channel,
                   const std::function<bool()>& may_write);

class BDBTimelineWriter {
 public:
    // Writes `items` behind the first spans of the file, of which `kept` stay; with a digest when
    // none do. Only into an existing file that has so many, and only if the storage is there once
    // that is open: what is mounted later does not get what is written.
    uint32_t Write(
        const std::u16string& storage, uint32_t channel, const std::vector<tagEXTTLItem>& items,
        const std::function<bool()>& is_there = [] { return true; }, uint32_t kept = 0);
};

}  // namespace zn
