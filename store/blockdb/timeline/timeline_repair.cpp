#include "store/blockdb/timeline/timeline_repair.h"

#include <algorithm>

#include "store/blockdb/timeline/time_range_list.h"

namespace zn {

namespace {

using Spans = std::vector<tagEXTTLItem>;

// The latest time at which a span of this kind can end: the last record of its table. For sound,
// the last record of all tables counts, because on the timeline sound ends with its pictures.
utime latest_end(uint32_t kind, const std::map<uint32_t, utime>& table_ends) {
    utime latest = 0;
    for (const auto& [table, end] : table_ends) {
        if (kind & kRecAudio || table == table_of_kind(kind)) latest = std::max(latest, end);
    }
    return latest ? latest : kLatestTime;
}

// Selects the spans that make sense by themselves.
Spans select(const Spans& all, const std::map<uint32_t, utime>& table_ends) {
    Spans spans;
    for (tagEXTTLItem span : all) {
        if (!span.in_use || !table_of_kind(span.kind)) continue;
        span.end = std::min(span.end, latest_end(span.kind, table_ends));
        if (span.start > 0 && span.start <= span.end) spans.push_back(span);
    }
    return spans;
}

void append_later(Spans& spans, const Spans& doubted, utime covered) {
    for (const tagEXTTLItem& span : doubted) {
        tagEXTTLItem* const last = spans.empty() ? nullptr : &spans.back();
        if (span.start <= covered) {
            // The span that was being recorded when the backup was made has grown since.
            const bool same = last && last->kind == span.kind && last->start <= span.start &&
                              span.start <= last->end;
            if (same) last->end = std::max(last->end, span.end);
        } else if (!last || span.start > last->start) {
            // Cuts `last` where this span begins, because `last` may have a damaged end. An end
            // that is a day too late must not cost the spans of that day.
            if (last) last->end = std::min(last->end, span.start - 1);
            spans.push_back(span);
        }
    }
}

}  // namespace

ChannelSpans repair_timeline(const ChannelSpans& backup, const ChannelSpans& doubted,
                             const std::map<uint32_t, utime>& table_ends) {
    ChannelSpans spans{select(backup.pictures, table_ends), select(backup.sound, table_ends)};
    utime covered = 0;
    for (const Spans* list : {&spans.pictures, &spans.sound}) {
        if (!list->empty()) covered = std::max(covered, utime{list->back().end});
    }
    append_later(spans.pictures, select(doubted.pictures, table_ends), covered);
    append_later(spans.sound, select(doubted.sound, table_ends), covered);
    return spans;
}

}  // namespace zn
