#include "gui/controls/hours/recorded_day.h"

#include <algorithm>

#include "common/time/utime.h"
#include "gui/controls/chart/model.h"

namespace zn {
namespace {

// From the bottom up. Rare kinds, and recordings that somebody asked for, must not be hidden by
// common ones.
constexpr int kLayers[] = {kTmlnContinuous, kTmlnPreAlarm, 1, 3, 6, 7, 5, 4, 2};

}  // namespace

void RecordedDay::set_day(utime time) {
    TIME_ZONE_INFORMATION zone{};
    gettimezoneinformation(&zone);
    const utime before = start_;
    getdayzone(utime_to_localstm(time), &zone, &start_, &last_);
    if (start_ != before) clear();
}

double RecordedDay::hours() const { return static_cast<double>(last_ + 1 - start_) / kHour; }
utime RecordedDay::clamped(utime time) const { return std::clamp(time, start_, last_); }

utime RecordedDay::at_same_clock(utime time) const {
    if (time == clamped(time)) return time;
    SYSTEMTIME clock = utime_to_localstm(time);
    const SYSTEMTIME date = utime_to_localstm(last_);
    clock.wYear = date.wYear, clock.wMonth = date.wMonth, clock.wDay = date.wDay;
    clock.wDayOfWeek = date.wDayOfWeek;
    localstm_to_utime(clock, time, 1);
    return clamped(time);
}

bool RecordedDay::add(int row, utime start, utime end, int type) {
    if (!element_at(rows_, row) || !element_at(rows_[row], type) || end < start) return false;
    if (end < start_ || start > last_) return true;
    rows_[row][type].push_back({static_cast<int32_t>(clamped(start) - start_),
                                static_cast<int32_t>(clamped(end) - start_)});
    return true;
}

void RecordedDay::clear() { rows_.assign(rows_.size(), {}); }

int RecordedDay::span_count(int row) const {
    int count = 0;
    for (const std::vector<Span>& spans : rows_[row]) count += count_of(spans);
    return count;
}

bool RecordedDay::extent(uint64_t rows, utime& first, utime& last) const {
    Span all{INT32_MAX, -1};
    for (int row = 0; row < std::min(count_of(rows_), 64); ++row) {
        if (!(rows >> row & 1)) continue;
        for (const int type : kLayers) {
            for (const Span& span : rows_[row][type])
                all = {std::min(all.start, span.start), std::max(all.end, span.end)};
        }
    }
    if (all.end < 0) return false;
    first = start_ + all.start;
    last = start_ + all.end;
    return true;
}

int RecordedDay::column_of(utime time, int width) const {
    return static_cast<int>((clamped(time) - start_) * width / (last_ + 1 - start_));
}

// Rounded up, so that the time lies in the column that was asked for.
utime RecordedDay::time_at(int column, int width) const {
    return width > 0 ? clamped(start_ + ((last_ + 1 - start_) * column + width - 1) / width)
                     : start_;
}

void RecordedDay::draw_type(int row, int type, std::span<int8_t> columns) const {
    const double scale = static_cast<double>(columns.size()) / (last_ + 1 - start_);
    for (const Span& span : rows_[row][type]) {
        const int left = static_cast<int>(span.start * scale);
        const int right = std::max(left + 1, static_cast<int>(span.end * scale + 0.5));
        std::fill(columns.begin() + left, columns.begin() + right, type);
    }
}

void RecordedDay::draw_video(int row, std::span<int8_t> columns) const {
    if (columns.empty()) return;
    std::fill(columns.begin(), columns.end(), kNothing);
    for (const int type : kLayers) draw_type(row, type, columns);
}

void RecordedDay::draw_audio(int row, std::span<int8_t> columns) const {
    if (columns.empty()) return;
    std::fill(columns.begin(), columns.end(), kNothing);
    draw_type(row, kTmlnAudio, columns);
}

}  // namespace zn
