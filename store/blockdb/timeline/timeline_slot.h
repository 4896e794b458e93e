// The timeline of one channel on one storage, in memory and mirrored into its file.
//
// A slot loads its file when it is first needed. While the file cannot be read, new spans wait in
// memory and nothing is saved over the older ones.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "common/sync/cs.h"
#include "store/blockdb/timeline/time_range_list.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zn {

class BDBTimelineSlot {
 public:
    BDBTimelineSlot(const std::u16string& storage, uint32_t channel)
        : storage_(storage), channel_(channel) {}

    // True when the slot holds what the file holds; also when there is no file yet.
    bool Load();
    // False for a span that does not follow the last one of its list (BDBTimeRangeList::Append).
    bool Add(const tagEXTTLItem& item);
    // As BDBTimelineWriter::Write.
    bool Save(const std::function<bool()>& is_there = [] { return true; });

    // Cuts both lists. The number of spans that went.
    int CutAll(utime time, bool after);
    // Cuts, before the time, the spans whose frames lie in a table.
    int CutTable(uint32_t table, utime time);
    // The same for the sound that was recorded along with such spans.
    int CutAudioOf(uint32_t table, utime time);

    std::optional<tagEXTTLItem> Last(bool audio);
    std::vector<tagEXTTLItem> Pictures();
    int Count();

 private:
    BDBTimeRangeList& list_of(uint32_t kind) { return kind & kRecAudio ? audio_ : video_; }

    const std::u16string storage_;
    const uint32_t channel_;
    Cs lock_;
    bool loaded_ = false;
    BDBTimeRangeList video_, audio_;
    BDBTimelineWriter writer_;
};

}  // namespace zn
