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

    // Adds a span that overlaps no other, or gives the last span a later end. While a recording
    // goes on, its span is added again and again. If CutBefore has moved its start meanwhile, the
    // start stays there. Returns 0, kStoreBadArgument for a span without a start or with an end
    // before it, or kStoreRefused for any other span.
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
