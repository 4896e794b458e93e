#include "gui/controls/hours/hour_ctrl.h"

#include <algorithm>

#include "platform/text/format.h"

namespace zn {
namespace {

// The timeline and the two schedules have the same ids for the items of their rulers, so those of
// the timeline stand for all three.
constexpr uint32_t kRuler = IDDRI_TMLN_TIME, kMark = IDDRI_TMLN_TIME_MARK,
                   kSubMark = IDDRI_TMLN_TIME_SUBMARK, kLabelColour = IDDRI_TMLN_TIME_TCOLOR,
                   kGridLine = IDDRI_TMLN_GRIDLINE, kLabelFont = IDFTI_TMLN_TIME;
static_assert(kRuler == IDDRI_CSC_TIME && kRuler == IDDRI_RSC_TIME);
static_assert(kGridLine == IDDRI_CSC_GRIDLINE && kGridLine == IDDRI_RSC_GRIDLINE);

constexpr int kLabelInset = 3, kLabelRoom = 20;
constexpr int kSubMarkHeight = 4;

}  // namespace

HourGrid HourCtrl::grid() const {
    HourGrid now = grid_;
    now.scroll = scrolled();
    return now;
}

void HourCtrl::fit_rows(float least_row, float most_row) {
    grid_.fit({client().right, client().bottom}, least_row, most_row);
    content_changed();
}

void HourCtrl::reveal_row(int row) {
    reveal(grid_.top_of(row) - grid_.top_of(0), grid_.top_of(row + 1) - grid_.top_of(0));
}

void HourCtrl::set_row_count(int rows) {
    grid_.rows = std::max(rows, 0);
    names_.resize(grid_.rows);
    hovered_ = {};
    lay_out();
    repaint();
}

int HourCtrl::set_row_name(int row, const char16_t* name) {
    if (!name || !element_at(names_, row)) return 0;
    names_[row] = name;
    repaint();
    return 1;
}

Param HourCtrl::WindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_MOUSEMOVE) hover(grid().hit(point_of(lParam)));
    if (message == WM_MOUSELEAVE) hover({});
    return ChartCtrl::WindowProc(message, wParam, lParam);
}

void HourCtrl::hover(HourGrid::Hit hit) {
    if (hit.area != Area::kName && hit.area != Area::kCorner) hit = {};
    if (hit == hovered_) return;
    hovered_ = hit;
    InvalidateRect(CRect(0, 0, grid_.name_width, client().bottom), false);
}

void HourCtrl::paint(HDC dc, const Drawing& drawing) {
    const auto clipped = [&](int left, int right, const auto& step) {
        const SavedDc saved(dc);
        IntersectClipRect(dc, left, grid_.ruler_height, right, client().bottom);
        if (RECT visible; GetClipBox(dc, &visible)) step();
    };
    clipped(grid_.name_width, client().right, [&] { paint_body(dc, drawing); });
    paint_ruler(dc, drawing);
    clipped(0, grid_.name_width, [&] {
        for (int row = 0; row < grid_.rows; ++row) paint_name(dc, drawing, row);
    });
    paint_corner(dc, drawing);
    paint_over_ruler(dc, drawing);
}

void HourCtrl::paint_hour_lines(HDC dc) const {
    const RECT body = grid().body();
    for (int hour = 0; hour < grid_.hours; ++hour) {
        const int x = grid_.x_of(hour);
        fill_rect(dc, {x, body.top, x + 1, body.bottom}, GetColorFromId(kGridLine));
    }
}

void HourCtrl::paint_row_lines(HDC dc, int left, int right) const {
    const HourGrid now = grid();
    for (int row = 0; row <= now.rows; ++row)
        fill_rect(dc, {left, now.top_of(row) - 1, right, now.top_of(row)},
                  GetColorFromId(kGridLine));
}

// Where the hours are narrow, only one in two, three or more has its number.
void HourCtrl::paint_ruler(HDC dc, const Drawing& drawing) const {
    const RECT ruler = grid_.ruler();
    if (is_empty(ruler)) return;
    drawing.Draw(kRuler, dc, ruler);
    const int step = static_cast<int>(kLabelRoom / grid_.hour_width) + 1, top = ruler.bottom / 3;
    for (int hour = 0; hour < grid_.hours; hour += step) {
        const int x = grid_.x_of(hour), half = grid_.x_of(hour + step / 2.0);
        fill_rect(dc, {x, top, x + 1, ruler.bottom}, GetColorFromId(kMark));
        drawing.Draw(kSubMark, dc, {half, ruler.bottom - kSubMarkHeight, half + 1, ruler.bottom});
        draw_text(dc, format(u"%02d", hour_label(hour)),
                  {x + kLabelInset, top, x + kLabelInset + kLabelRoom, ruler.bottom}, kLabelColour,
                  kLabelFont, kOneLine);
    }
}

}  // namespace zn
