#include "gui/controls/schedules/hour_plan.h"

#include <algorithm>

#include "platform/geometry.h"

namespace zn {
namespace {

constexpr uint32_t hours_between(int first, int behind) { return (1u << behind) - (1u << first); }

}  // namespace

void HourPlan::SetTypeCount(int count) {
    types_ = std::clamp(count, 1, kMostTypes);
    on_change();
}

void HourPlan::resize(int rows) {
    rows_.resize(rows);
    select(selection_);
}

int HourPlan::AddRec(int row, const SYSTEMTIME& start, const SYSTEMTIME& end, uint32_t type) {
    if (!element_at(rows_, row) || !has_type(type) || second_of_day(end) < second_of_day(start))
        return 0;
    rows_[row][type] |= hours_between(std::min<int>(start.wHour, kHours),
                                      std::min((second_of_day(end) + 3599) / 3600, kHours));
    before_[row] = rows_[row];
    return on_change(), 1;
}

void HourPlan::RemAllRec() {
    before_ = rows_ = std::vector<Row>(rows_.size());
    on_change();
}

std::vector<tagRecSchdData> HourPlan::GetRecs(int row) const {
    std::vector<tagRecSchdData> runs;
    for (uint32_t type = 0; element_at(rows_, row) && has_type(type); ++type) {
        const auto has = [&](int hour) { return rows_[row][type] >> hour & 1; };
        for (int hour = 0; hour < kHours; ++hour) {
            if (!has(hour)) continue;
            const int first = hour;
            while (has(hour)) ++hour;
            runs.push_back({type, time_of_day(first * 3600), time_of_day(hour * 3600)});
        }
    }
    return runs;
}

std::optional<tagRecSchdData> HourPlan::GetRec(int row, int index) const {
    const std::vector<tagRecSchdData> runs = GetRecs(row);
    return element_at(runs, index) ? std::optional(runs[index]) : std::nullopt;
}

void HourPlan::select(const RECT& cells) {
    selection_ = platform::intersection(cells, {0, 0, kHours, GetCamCount()});
    before_ = rows_;
    on_change();
}

int HourPlan::GetSelRecCam(int& first_row, int& last_row) const {
    if (platform::is_empty(selection_)) return 0;
    first_row = selection_.top;
    last_row = selection_.bottom - 1;
    return 1;
}

int HourPlan::GetSelRec(int& first_row, int& last_row, SYSTEMTIME& start, SYSTEMTIME& end) const {
    start = time_of_day(selection_.left * 3600);
    end = time_of_day(selection_.right * 3600);
    return GetSelRecCam(first_row, last_row);
}

int HourPlan::GetSelRecState(uint32_t type) const {
    const uint32_t hours = hours_between(selection_.left, selection_.right);
    uint32_t in_any = 0, in_all = hours;
    for (int row = selection_.top; has_type(type) && row < selection_.bottom; ++row) {
        in_any |= rows_[row][type] & hours;
        in_all &= rows_[row][type];
    }
    return !in_any ? kInNone : in_all == hours ? kInAll : kInSome;
}

void HourPlan::SetSelRecState(uint32_t type, int state) {
    const uint32_t hours = hours_between(selection_.left, selection_.right);
    for (int row = selection_.top; has_type(type) && row < selection_.bottom; ++row) {
        const uint32_t wanted = state == kFill ? hours : state == kRestore ? before_[row][type] : 0;
        rows_[row][type] = (rows_[row][type] & ~hours) | (wanted & hours);
    }
    on_change();
}

}  // namespace zn
