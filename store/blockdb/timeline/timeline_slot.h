// The timeline of one channel on one storage, in memory and mirrored into its file.
//
// After years of events the file has tens of megabytes, and recording must not wait until it is
// read. So new spans wait in memory until another thread has called Load(), and nothing is saved
// over the older ones.
#pragma once

#include <functional>
#include <mutex>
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

    // True when the slot holds what the file holds; also when there is no file yet. `align` may
    // correct what was found in the file before the waiting spans follow it. One caller at a time.
    bool Load(const std::function<void(BDBTimelineSlot& found)>& align = [](auto&) {});
    bool is_loaded();
    // False for a span that does not follow the last one of its list (BDBTimeRangeList::Append).
    bool Add(const tagEXTTLItem& item);
    // Writes what has changed, and everything after a save that failed. Also true while another
    // thread writes the file: that thread writes these changes, too. `is_there` is as for
    // BDBTimelineWriter::Write.
    bool Save(const std::function<bool()>& is_there = [] { return true; });
    // Whether the file had at the last save, or when it was loaded, what the slot has now.
    bool IsSaved();
    // What was saved may not have reached the disk.
    void DoubtFile();
    // A long file is saved without its digest, which follows by this. Nobody waits for it.
    void Seal(const std::function<bool()>& is_there);

    // Cuts both lists. The number of spans that went.
    //
    // A cut at the start has the whole file written anew. So a long timeline passes over cuts until
    // enough has gone: a million spans are cut once a day. The callers cut again and again.
    int CutAll(utime time, bool after);
    // Cuts, before the time, the spans whose frames lie in a table.
    int CutTable(uint32_t table, utime time);
    // The same for the sound that was recorded along with such spans.
    int CutAudioOf(uint32_t table, utime time);

    std::optional<tagEXTTLItem> Last(bool audio);
    // Those that end after that time.
    std::vector<tagEXTTLItem> Pictures(utime time = 0);
    // Those that came or grew since this was last asked, and those of the hour before.
    std::vector<tagEXTTLItem> NewPictures();
    int Count();

 private:
    BDBTimeRangeList& list_of(uint32_t kind) { return kind & kRecAudio ? audio_ : video_; }
    int CutBefore(BDBTimeRangeList& list, utime time, const BDBTimeRangeList::Predicate& accepts);
    void NoteSave(bool saved);
    bool Write(const std::function<bool()>& is_there);

    const std::u16string storage_;
    const uint32_t channel_;
    std::mutex file_lock_;  // guards the file and saves_; taken before lock_
    int saves_ = 0;

    Cs lock_;  // guards the rest; nobody waits for the disk while holding it
    bool loaded_ = false;
    utime told_until_ = 0;  // by NewPictures()
    BDBTimeRangeList video_, audio_;
};

}  // namespace zn
