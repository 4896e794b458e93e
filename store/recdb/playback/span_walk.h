// Goes through a channel's recording from record to record, forwards and backwards. The timeline
// tells which table goes on where one ends; gaps, files and storages are crossed on the way.
#pragma once

#include <optional>

#include "store/recdb/frame.h"
#include "store/recdb/playback/timeline_set.h"
#include "store/recdb/table_handles.h"

namespace zn {

// Any may be missing.
struct ChannelTables {
    TableReader frame, event, prealarm, audio;
    TableReader alarm{}, motion{};  // only in databases of the version before

    // The one that holds the records of a span; null for none.
    BDBTableReader* Find(uint32_t kind) const;
};

// False when the record that was read last has none.
bool read_frame_head(const BDBTableReader& table, FrameHead* head);

class SpanWalk {
 public:
    SpanWalk(const ChannelTables& tables, const TimelineSet& timeline, bool sound)
        : tables_(tables), timeline_(timeline), sound_(sound) {}

    // To the record at the time, else to the nearest one in that direction: 0 or
    // kStoreNothingThere.
    uint32_t Seek(utime time, bool forward);
    // To a record of the table that was read last, else of the one that was recorded at the time.
    uint32_t SeekNumber(int64_t number, utime time);
    // To the next record: 0, or kStoreAtEnd or kStoreAtStart, and it stays where it is. After a gap
    // it begins with the key frame of what follows.
    uint32_t Step(bool forward);
    void Stop() { span_.reset(); }
    // After the timeline was read again.
    void Refresh();

    // From when on it has, going forward, passed over something that the timeline lists: it could
    // not be read, or its file is gone. kNever when it has missed nothing.
    static constexpr utime kNever = INT64_MAX;
    utime first_missed() const { return first_missed_; }
    void MissThis();  // the record where it stands is of no use
    void ForgetMissed() { first_missed_ = kNever; }

    // Where it stands; null before it went anywhere. The table holds the record.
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
