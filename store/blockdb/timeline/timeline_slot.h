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

    // Reads the file. True when the slot holds what the file holds, even when there is no file yet.
    // `align` may correct what was found in the file before the waiting spans follow it. One caller
    // at a time.
    bool Load(const std::function<void(BDBTimelineSlot& found)>& align = [](auto&) {});
    bool is_loaded();
    // Returns false for a span whose kind has no table, or that BDBTimeRangeList::Append refuses.
    bool Add(const tagEXTTLItem& item);
    // Writes what has changed, or all spans when the last save failed. Also returns true while
    // another thread writes the file, because that thread writes these changes, too. `is_there` is
    // as for BDBTimelineWriter::Write.
    bool Save(const std::function<bool()>& is_there = [] { return true; });
    // Whether the file holds what the slot holds, as far as the last save or load tells.
    bool IsSaved();
    // Called when saved spans may not have reached the disk. The next save writes all of them
    // again.
    void DoubtFile();
    // Adds the digest to a long file, which Save writes without one to be fast.
    void Seal(const std::function<bool()>& is_there);

    // Cuts the spans of pictures and those of sound: removes what lies before `time`, or with
    // `after` what lies after it. Returns how many spans were removed.
    //
    // After a cut at the start, the whole file must be written anew. So a long timeline ignores
    // such cuts until they remove enough: with a million spans, that is once a day. This loses
    // nothing, because the callers cut again and again.
    int CutAll(utime time, bool after);
    // Removes the spans before `time` whose frames lie in the table.
    int CutTable(uint32_t table, utime time);
    // Removes the sound before `time` whose pictures lie in the table.
    int CutAudioOf(uint32_t table, utime time);

    std::optional<tagEXTTLItem> Last(bool audio);
    // The spans of pictures that end after `time`.
    std::vector<tagEXTTLItem> Pictures(utime time = 0);
    // The spans of pictures that were added or grew since the last call, and the spans of the hour
    // before that.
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
    utime told_until_ = 0;  // NewPictures() has returned the spans up to here
    BDBTimeRangeList video_, audio_;
};

}  // namespace zn
