#include "gui/controls/schedules/rec_schd_ctrl.h"

#include <algorithm>

#include "platform/text/format.h"

namespace zn {
namespace {

constexpr float kLeastRow = 20, kMostRow = 50;

int hour_behind(const tagRecSchdData& run) { return run.end.wHour + (run.end.wMinute != 0); }

}  // namespace

void RecSchdCtrl::SetCamCount(int count, int) {
    resize(std::max(count, 0));
    set_row_count(count);
}

void RecSchdCtrl::lay_out() { fit_rows(kLeastRow, kMostRow); }

POINT RecSchdCtrl::cell_at(POINT point) const {
    return {grid_.hour_at(point.x), grid().row_at(point.y)};
}

RECT RecSchdCtrl::shown_selection() const {
    if (!is_dragging()) return selection();
    RECT cells = span_.cells();
    if (pressed_ == Area::kName || pressed_ == Area::kCorner) cells.left = 0, cells.right = kHours;
    if (pressed_ == Area::kRuler || pressed_ == Area::kCorner)
        cells.top = 0, cells.bottom = grid_.rows;
    return cells;
}

int RecSchdCtrl::OnMousePress(MouseEvent* event) {
    SetFocus();
    const Area area = grid().hit(event->point).area;
    const bool below_rows = event->point.y >= grid().body().bottom;
    if (!(event->keys & MK_LBUTTON) || area == Area::kNone || below_rows || grid_.rows == 0)
        return 0;
    pressed_ = area;
    span_.start = span_.end = cell_at(event->point);
    return begin_drag(), 1;
}

int RecSchdCtrl::OnMouseMove(MouseEvent* event) {
    if (!is_dragging()) return 0;
    if (const POINT cell = cell_at(event->point); cell != span_.end) span_.end = cell, repaint();
    return 1;
}

int RecSchdCtrl::OnMouseRelease(MouseEvent* event) {
    if (!OnMouseMove(event)) return 0;
    const RECT cells = shown_selection();
    // The arrow keys go on from here.
    span_ = {{cells.left, cells.top}, {cells.right - 1, cells.bottom - 1}};
    select(cells);
    end_drag();
    return Notify(kSelected), 1;
}

int RecSchdCtrl::OnKeyPress(KeyEvent* event) {
    const POINT size{kHours, grid_.rows};
    if (event->key == 'A' && is_key_down(VK_CONTROL)) {
        span_ = {{}, size - POINT{1, 1}};
    } else if (event->key == VK_SPACE) {
        span_ = span_.within(size);
    } else if (!span_.follow(event->key, is_key_down(VK_SHIFT), size)) {
        return HourCtrl::OnKeyPress(event);
    }
    reveal_row(span_.end.y);
    select(span_.cells());
    return Notify(kSelected), 1;
}

void RecSchdCtrl::paint_body(HDC dc, const Drawing& drawing) {
    const HourGrid now = grid();
    paint_row_lines(dc, now.name_width, now.body().right);
    paint_hour_lines(dc);
    for (int row = 0; row < now.rows; ++row) {
        const RECT strip = now.strip(row);
        const int lane = std::max((height_of(strip) - 2) / GetTypeCount(), 1);
        const int first_lane = strip.top + (height_of(strip) - lane * GetTypeCount()) / 2;
        for (const tagRecSchdData& run : GetRecs(row)) {
            const int top = first_lane + run.type * lane;
            drawing.Draw(IDDRI_RSC_TYPE0 + run.type, dc,
                         {now.x_of(run.start.wHour), top, now.x_of(hour_behind(run)), top + lane});
        }
    }
    const RECT cells = shown_selection();
    drawing.Draw(IDDRI_RSC_THUMBRANGE, dc,
                 {now.x_of(cells.left), now.top_of(cells.top), now.x_of(cells.right),
                  now.top_of(cells.bottom) - 1},
                 kBandOpacity);
    const POINT keys = span_.within({kHours, now.rows}).end;
    if (now.rows) paint_focus(dc, now.cell(keys.x, keys.y));
}

void RecSchdCtrl::paint_name(HDC dc, const Drawing& drawing, int row) {
    const RECT cells = shown_selection(), name = grid().name(row);
    drawing.Draw(row >= cells.top && row < cells.bottom         ? IDDRI_RSC_CAM_PRESSED
                 : hovered() == HourGrid::Hit{Area::kName, row} ? IDDRI_RSC_CAM_HOVER
                                                                : IDDRI_RSC_CAM,
                 dc, name);
    draw_text(dc, names_[row], name, IDDRI_RSC_CAM_TCOLOR, IDFTI_RSC_CAM);
}

void RecSchdCtrl::paint_corner(HDC dc, const Drawing& drawing) {
    drawing.Draw(is_dragging() && pressed_ == Area::kCorner ? IDDRI_RSC_ALLSEL_PRESSED
                 : hovered().area == Area::kCorner          ? IDDRI_RSC_ALLSEL_HOVER
                                                            : IDDRI_RSC_ALLSEL,
                 dc, grid_.corner());
    draw_text(dc, LoadStringW(u"IDS_CORNER_ALL_CAMS"), grid_.corner(), IDDRI_RSC_ALLSEL_TCOLOR,
              IDFTI_RSC_CAM);
}

std::u16string RecSchdCtrl::Describe() const {
    std::u16string text;
    for (int row = 0; row < grid_.rows; ++row) {
        text += names_[row];
        for (const tagRecSchdData& run : GetRecs(row))
            text += format(u" %d:%d-%d", run.type, run.start.wHour, hour_behind(run));
        text += u'\n';
    }
    return text;
}

}  // namespace zn
