// Recorded spans in order of time, none overlapping the one before.
#pragma once

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "store/blockdb/formats.h"

namespace zn {

// The table that holds the frames of a span of this kind, 0 for none.
uint32_t table_of_kind(uint32_t kind);
// The kind of the sound that goes with pictures of this kind.
uint32_t sound_kind_of(uint32_t kind);

class BDBTimeRangeList {
 public:
    explicit BDBTimeRangeList(std::vector<tagEXTTLItem> items = {}) : items_(std::move(items)) {}

    // Adds a span that overlaps no other. While a recording goes on, its span is added again and
    // again: then the last span gets the new end, and keeps its start, which CutBefore may have
    // moved. Returns kStoreRefused for a span that overlaps others in another way, and
    // kStoreBadArgument for one that has no start or ends before it.
    uint32_t Append(const tagEXTTLItem& item);

    using Predicate = std::function<bool(uint32_t kind)>;
    // Removes what lies after (or before) the time from spans of the kinds that the predicate
    // accepts. Returns how many spans were removed.
    int CutAfter(utime time, const Predicate& accepts);
    int CutBefore(utime time, const Predicate& accepts);

    const std::vector<tagEXTTLItem>& items() const { return items_; }

    // Spans that start before this time have not changed since the last save.
    utime saved_before() const { return saved_before_; }
    void NoteSave(bool saved) { saved_before_ = saved ? INT64_MAX : 0; }

 private:
    void NoteChange(utime start) { saved_before_ = std::min(saved_before_, start); }

    std::vector<tagEXTTLItem> items_;
    utime saved_before_ = 0;
};

}  // namespace zn
