// Goes through a channel's recording from record to record, forwards and backwards. The timeline
// tells in which table the recording goes on. The walk crosses gaps, files and storages.
#pragma once

#include <optional>

#include "store/recdb/frame.h"
#include "store/recdb/playback/timeline_set.h"
#include "store/recdb/table_handles.h"

namespace zn {

// The tables of a channel. Any of them may be missing.
struct ChannelTables {
    TableReader frame, event, prealarm, audio;
    TableReader alarm{}, motion{};  // only in databases of the previous version

    // The table that holds the records of a span of this kind; null for none.
    BDBTableReader* Find(uint32_t kind) const;
};

// False when the record that was read last has none.
bool read_frame_head(const BDBTableReader& table, FrameHead* head);

class SpanWalk {
 public:
    SpanWalk(const ChannelTables& tables, const TimelineSet& timeline, bool sound)
        : tables_(tables), timeline_(timeline), sound_(sound) {}

    // Goes to the record at the time, or to the nearest one in that direction. Returns 0, or
    // kStoreNothingThere when there is none.
    uint32_t Seek(utime time, bool forward);
    // Goes to a record by its number, in the table that was read last. Before the first read, it
    // takes the table that was recorded to at that time.
    uint32_t SeekNumber(int64_t number, utime time);
    // Goes to the next record, and returns 0. When there is none, stays where it is, and returns
    // kStoreAtEnd or kStoreAtStart. Forwards, when the next recording doesn't continue the last
    // one, goes to the key frame that its first picture needs.
    uint32_t Step(bool forward);
    void Stop() { span_.reset(); }
    // Call this after the timeline was read again.
    void Refresh();

    // The first time at which going forward has missed something that the timeline lists, because
    // it could not be read or its file is gone. kNever when nothing was missed.
    static constexpr utime kNever = INT64_MAX;
    utime first_missed() const { return first_missed_; }
    void MissThis();  // notes the present record as missed
    void ForgetMissed() { first_missed_ = kNever; }

    // The span and the table of the record to which the walk went last. Null before the first
    // record, after Stop and after a Seek that found none.
    const tagEXTTLItem* span() const { return span_ ? &*span_ : nullptr; }
    BDBTableReader* table() const { return span_ ? tables_.Find(span_->kind) : nullptr; }

 private:
    bool Enter(const tagEXTTLItem& span, utime time, bool forward);
    bool IsInside(const tagEXTTLItem& span, const BDBTableReader& table, bool forward) const;
    template <class Read>
    bool ReadInside(const tagEXTTLItem& span, utime from, bool forward, Read read);
    void Miss(utime time) { first_missed_ = std::min(first_missed_, time); }
    void NoteMissed(const tagEXTTLItem& span, Stretch passed, bool to_the_end);

    const ChannelTables& tables_;
    const TimelineSet& timeline_;
    const bool sound_;
    std::optional<tagEXTTLItem> span_;
    utime first_missed_ = kNever;
};

}  // namespace zn
