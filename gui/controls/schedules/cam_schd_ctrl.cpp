#include "gui/controls/schedules/cam_schd_ctrl.h"

#include <algorithm>

namespace zn {
namespace {

constexpr int kUsualRows = 3, kSkinTypes = 20;
constexpr size_t kLongestName = 100;
constexpr float kLeastRow = 1, kMostRow = 10000;

}  // namespace

CamSchdCtrl::CamSchdCtrl() : HourCtrl(kCtrlCamSchd, u"CamSchdCtrl") { SetRowCount(kUsualRows); }

void CamSchdCtrl::OnInit(InitEvent* event) {
    HourCtrl::OnInit(event);
    const Drawing& drawing = or_empty(GetDrawing(kDrawOwn));
    for (int type = 0; type < kSkinTypes && drawing.IsExist(IDDRI_CSC_TYPE0 + type); ++type)
        SetClr(type, drawing.GetColor(IDDRI_CSC_TYPE0 + type));
}

void CamSchdCtrl::SetRowCount(uint32_t count, int) {
    names_.clear();
    reset_rows(count);
    set_row_count(count);
}

int CamSchdCtrl::SetRowName(int row, const char16_t* name) {
    return name && std::u16string_view(name).size() <= kLongestName && set_row_name(row, name);
}

int CamSchdCtrl::SetSelRecSchd(uint32_t type) {
    return AddRec(selection_.row, selection_.start, selection_.end, type);
}

int CamSchdCtrl::GetThumbRange(SYSTEMTIME& start, SYSTEMTIME& end) const {
    if (!IsStyle(kThumbRangeStyle)) return 0;
    start = selection_.start;
    end = selection_.end;
    return 1;
}

int CamSchdCtrl::SetThumbRange(const SYSTEMTIME& start, const SYSTEMTIME& end) {
    if (!IsStyle(kThumbRangeStyle)) return 0;
    selection_.start = start;
    selection_.end = end;
    return repaint(), 1;
}

int CamSchdCtrl::AddClr(uint32_t type, COLORREF colour, int) {
    return !colours_.contains(type) && SetClr(type, colour);
}

int CamSchdCtrl::SetClr(uint32_t type, COLORREF colour, int) {
    colours_[type] = colour;
    return repaint(), 1;
}

int CamSchdCtrl::GetClr(uint32_t type, COLORREF& colour) const {
    return colours_.contains(type) && (colour = colours_.at(type), true);
}

// ---- Places

void CamSchdCtrl::lay_out() {
    fit_rows(kLeastRow, kMostRow);
    grid_.hour_width = std::min<double>(grid_.hour_width, widest_hour_);
}

// The last second stands for the end of the day.
int CamSchdCtrl::position(const SYSTEMTIME& time) const {
    const int all = grid_.hours * 3600;
    const int second = second_of_day(time) >= all - 1 ? all : second_of_day(time);
    // DayPlan compares spans by their positions. When an hour is narrower than a pixel, the
    // position is in seconds, because a new span would otherwise replace others in the same pixel.
    if (grid_.hour_width < 1) return second;
    return grid_.x_of(second / 3600) +
           static_cast<int>(second % 3600 * grid_.hour_width / 3600 + 0.5);
}

SYSTEMTIME CamSchdCtrl::snapped(int x, bool up) const {
    int step = 60;
    for (const int minutes : {30, 15, 10, 5}) {
        if (minutes * grid_.hour_width / 60 > least_step_) step = minutes;
    }
    const int all = grid_.hours * 60;
    int minute = 0;
    while (minute < all && grid_.x_of((minute + step) / 60.0) <= x) minute += step;
    if (up && minute < all && grid_.x_of(minute / 60.0) < x) minute += step;
    return time_of_day((clock_hour(minute / 60, grid_.hours) * 60 + minute % 60) * 60, date_);
}

// ---- The user

// Selects whole steps (see SetTimeSubMark), always including the step in which the mouse button was
// pressed. A press on the line between two steps counts for the later one.
void CamSchdCtrl::select_to(int x) {
    const bool leftward = x < pressed_x_;
    selection_.start = leftward ? snapped(pressed_x_ + 1, true) : snapped(pressed_x_, false);
    selection_.end = leftward ? snapped(x, false) : snapped(std::max(x, pressed_x_ + 1), true);
    repaint();
}

int CamSchdCtrl::OnMousePress(MouseEvent* event) {
    SetFocus();
    if (!(event->keys & MK_LBUTTON) || grid().hit(event->point).area != Area::kBody) return 0;
    selection_.row = grid().row_at(event->point.y);
    select_to(pressed_x_ = event->point.x);
    hours_.start = hours_.end = {grid_.hour_at(event->point.x), selection_.row};
    return begin_drag(), 1;
}

int CamSchdCtrl::OnMouseMove(MouseEvent* event) {
    return is_dragging() && (select_to(event->point.x), true);
}

int CamSchdCtrl::OnMouseRelease(MouseEvent* event) {
    if (!end_drag()) return 0;
    select_to(event->point.x);
    hours_.end.x = grid_.hour_at(event->point.x);
    return tell_selection(), 1;
}

void CamSchdCtrl::tell_selection() {
    tagNMCamSchd record = selection_;
    record.hdr.code = kSelected;
    SendNotify(&record.hdr);
}

void CamSchdCtrl::select_hours() {
    const auto time_at = [&](int column) {
        return time_of_day(clock_hour(column, grid_.hours) * 3600, date_);
    };
    const RECT cells = hours_.cells();
    selection_.row = cells.top;
    selection_.start = time_at(cells.left);
    selection_.end = time_at(cells.right);
    repaint();
}

int CamSchdCtrl::OnKeyPress(KeyEvent* event) {
    const bool stamps = event->key == VK_SPACE;
    if (!stamps && !hours_.follow(event->key, is_key_down(VK_SHIFT), {grid_.hours, grid_.rows}))
        return HourCtrl::OnKeyPress(event);
    hours_ = hours_.within({grid_.hours, grid_.rows});
    hours_.start.y = hours_.end.y;  // a selection lies in one row
    select_hours();
    if (stamps && grid_.rows) tell_selection();
    return 1;
}

// ---- Painting

void CamSchdCtrl::paint_body(HDC dc, const Drawing& drawing) {
    const HourGrid now = grid();
    paint_row_lines(dc, now.name_width, now.body().right);
    paint_hour_lines(dc);
    for (int row = 0; row < now.rows; ++row) {
        const RECT bar = inflated(now.strip(row), 0, -height_of(now.strip(row)) / 6);
        for (int index = 0; const tagCrSchdData* const span = GetRec(row, index); ++index) {
            COLORREF colour = look::kFaint;
            GetClr(span->type, colour);
            fill_rect(dc, {position(span->start), bar.top, position(span->end), bar.bottom},
                      colour);
        }
    }
    if (!element_at(names_, selection_.row)) return;
    const RECT strip = now.strip(selection_.row);
    const int start = position(selection_.start), end = position(selection_.end);
    drawing.Draw(IDDRI_CSC_THUMBRANGE, dc,
                 {std::min(start, end) + 1, strip.top, std::max(start, end), strip.bottom},
                 kBandOpacity);
    const RECT hours = hours_.within({now.hours, now.rows}).cells();
    paint_focus(dc, around(now.cell(hours.left, hours.top), now.cell(hours.right - 1, hours.top)));
}

void CamSchdCtrl::paint_name(HDC dc, const Drawing& drawing, int row) {
    if (row == 0) paint_row_lines(dc, 0, grid_.name_width);
    drawing.Draw(IDDRI_CSC_CAM, dc, grid().name(row));
    draw_text(dc, names_[row], grid().name(row), IDDRI_CSC_CAM_TCOLOR, IDFTI_RSC_CAM);
}

std::u16string CamSchdCtrl::Describe() const {
    std::u16string text;
    for (int row = 0; row < grid_.rows; ++row) {
        std::u16string types(grid_.hours, u'-');
        for (int index = 0; const tagCrSchdData* const span = GetRec(row, index); ++index) {
            for (int hour = 0; hour < grid_.hours; ++hour) {
                const int middle = hour * 3600 + 1800;
                if (second_of_day(span->start) <= middle && middle < second_of_day(span->end))
                    types[hour] = u'0' + span->type;
            }
        }
        text += names_[row] + u" " + types + u"\n";
    }
    return text;
}

}  // namespace zn
