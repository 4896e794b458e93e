#include "gui/controls/schedules/day_plan.h"

#include <algorithm>

namespace zn {

int second_of_day(const SYSTEMTIME& time) {
    return (time.wHour * 60 + time.wMinute) * 60 + time.wSecond;
}

SYSTEMTIME time_of_day(int second, SYSTEMTIME date) {
    second = std::clamp(second, 0, 24 * 3600 - 1);
    date.wHour = second / 3600, date.wMinute = second / 60 % 60, date.wSecond = second % 60;
    return date;
}

tagCrSchdData DayPlan::in_order(tagCrSchdData span) const {
    if (position(span.start) > position(span.end)) std::swap(span.start, span.end);
    return span;
}

// When the gap lies within a span, the pieces on both sides go to the end of the row.
void DayPlan::cut_out(const tagCrSchdData& gap) {
    const int from = position(gap.start), to = position(gap.end);
    std::vector<tagCrSchdData> kept, split;
    for (const tagCrSchdData& span : rows_[gap.row]) {
        const int start = position(span.start), end = position(span.end);
        if (end < from || (start > from && start >= to) || (from == to && start < end)) {
            kept.push_back(span);
            continue;
        }
        std::vector<tagCrSchdData>& pieces = start < from && end > to ? split : kept;
        if (start < from) pieces.push_back({span.row, span.type, span.start, gap.start});
        if (end > to) pieces.push_back({span.row, span.type, gap.end, span.end});
    }
    kept.insert(kept.end(), split.begin(), split.end());
    rows_[gap.row] = std::move(kept);
    on_change();
}

int DayPlan::AddRec(int row, const SYSTEMTIME& start, const SYSTEMTIME& end, uint32_t type) {
    if (!element_at(rows_, row)) return 0;
    tagCrSchdData added = in_order({row, type, start, end});
    const int from = position(added.start), to = position(added.end);
    for (const tagCrSchdData& span : rows_[row]) {
        if (span.type != type) continue;
        const int its_start = position(span.start), its_end = position(span.end);
        if (its_start <= from && its_end >= to) return 0;
        if (its_start < from && its_end >= from) added.start = span.start;
        if (its_start < to && its_end > to) added.end = span.end;
    }
    cut_out(added);
    rows_[row].push_back(added);
    return 1;
}

int DayPlan::RemRec(int row, const SYSTEMTIME& start, const SYSTEMTIME& end) {
    return element_at(rows_, row) && (cut_out(in_order({row, 0, start, end})), true);
}

int DayPlan::RemCamRec(int row) {
    if (!element_at(rows_, row)) return 0;
    rows_[row].clear();
    return on_change(), 1;
}

void DayPlan::RemAllRec() {
    reset_rows(count_of(rows_));
    on_change();
}

const tagCrSchdData* DayPlan::GetRec(int row, int index) const {
    return element_at(rows_, row) ? element_at(rows_[row], index) : nullptr;
}

}  // namespace zn
