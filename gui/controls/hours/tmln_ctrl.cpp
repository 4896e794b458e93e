#include "gui/controls/hours/tmln_ctrl.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "common/time/time_format.h"
#include "common/time/utime.h"
#include "platform/drawing/picture.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kNameWidth = 132, kRulerHeight = 28;
constexpr float kLeastRow = 21, kMostRow = 31;
constexpr int kNameGap = 4, kNameInset = 8;
constexpr int kSpanInset = 5, kAudioHeight = 2;
constexpr int kKnobRadius = 5;  // of the bar
constexpr int kHandleReach = 3;

std::u16string clock_text(utime time) { return TimeFormat().clock_of(time); }

// Writes pixels, not rectangles, because a row of motion recording changes its colour in nearly
// every column.
void fill_columns(HDC dc, const RECT& rect, const std::vector<int8_t>& types,
                  const Pixel (&colours)[kTmlnTypeCount]) {
    write_pixels(dc, rect, [&](const RECT& part, uint32_t* pixels, int stride) {
        const int8_t* const first = types.data() + (part.left - rect.left);
        for (int y = part.top; y < part.bottom; ++y, pixels += stride) {
            for (int x = 0; x < width_of(part); ++x) {
                if (first[x] != RecordedDay::kNothing) pixels[x] = colours[first[x]];
            }
        }
    });
}

}  // namespace

TmlnCtrl::TmlnCtrl() : HourCtrl(kCtrlTimeline, u"TmlnCtrl") {
    grid_.name_width = kNameWidth;
    grid_.ruler_height = kRulerHeight;
    day_.set_day(getcurutime());
    bar_ = day_.start();
}

// ---- What it shows

void TmlnCtrl::SetCamCount(int count) {
    cams_.resize(std::clamp(count, 0, kMaxCams));
    day_.set_rows(GetCamCount());
    set_row_count(GetCamCount());
}

int TmlnCtrl::SetCamEnable(int row, int enable) {
    if (!element_at(cams_, row)) return 0;
    cams_[row].enabled = enable;
    return repaint(), 1;
}

int TmlnCtrl::SetCamSel(int row, int selected) {
    if (!element_at(cams_, row)) return 0;
    cams_[row].selected = selected;
    return repaint(), 1;
}

int TmlnCtrl::IsCamSel(int row) const { return element_at(cams_, row) && cams_[row].selected; }

void TmlnCtrl::SetDate(utime time) {
    day_.set_day(time);
    bar_ = day_.at_same_clock(bar_);
    if (!range_.empty())
        range_ = {day_.at_same_clock(range_.anchor), day_.at_same_clock(range_.other)};
    lay_out();
    repaint();
}

// Asks for a repaint only once until the next paint. A busy day brings tens of thousands of spans,
// and asking costs more than storing one.
int TmlnCtrl::AddRec(int row, utime start, utime end, int type) {
    if (!day_.add(row, start, end, type)) return 0;
    if (!std::exchange(spans_await_paint_, true)) repaint();
    return 1;
}

void TmlnCtrl::RemAllRecs() {
    day_.clear();
    repaint();
}

int TmlnCtrl::GetFirstTime(uint64_t rows, utime& time) const {
    utime last;
    return day_.extent(rows, time, last);
}

int TmlnCtrl::GetLastTime(uint64_t rows, utime& time) const {
    utime first;
    return day_.extent(rows, first, time);
}

void TmlnCtrl::SetThumbBar(utime time) {
    if (!is_dragging() || drag_ != Drag::kBar) move_bar(time);
}

// Repaints only when the bar moves to another column of pixels: playback sets the time several
// times a second, but a column is about a minute wide.
void TmlnCtrl::move_bar(utime time) {
    const int before = x_of(bar_);
    bar_ = day_.clamped(time);
    if (x_of(bar_) == before) return;
    for (const int x : {before, x_of(bar_)})
        InvalidateRect(CRect(x - kKnobRadius, 0, x + kKnobRadius, client().bottom), false);
}

int TmlnCtrl::GetThumbBar(utime& time) const {
    if (!IsStyle(timeline_style::kThumbBar)) return 0;
    time = bar_;
    return 1;
}

void TmlnCtrl::SetThumbRange(utime start, utime end) {
    range_ = {day_.clamped(start), day_.clamped(end)};
    repaint();
}

int TmlnCtrl::GetThumbRange(utime& start, utime& end) const {
    if (!IsStyle(timeline_style::kThumbRange)) return 0;
    start = range_.empty() ? bar_ : range_.start();
    end = range_.empty() ? bar_ : range_.end();
    return 1;
}

void TmlnCtrl::AddBmk(utime time) {
    bookmarks_.push_back(time);
    repaint();
}

void TmlnCtrl::RemAllBmks() {
    bookmarks_.clear();
    repaint();
}

std::u16string TmlnCtrl::Describe() const {
    std::u16string text = u"bar " + clock_text(bar_);
    if (!range_.empty())
        text += format(u"\nrange %s %s", clock_text(range_.start()), clock_text(range_.end()));
    for (int row = 0; row < GetCamCount(); ++row) {
        const Cam& cam = cams_[row];
        text += format(u"\n%s %s %d", names_[row],
                       !cam.enabled   ? u"disabled"
                       : cam.selected ? u"on"
                                      : u"off",
                       day_.span_count(row));
    }
    return text;
}

// ---- Places

void TmlnCtrl::lay_out() {
    grid_.hours = static_cast<int>(std::lround(day_.hours()));
    fit_rows(kLeastRow, kMostRow);
}

int TmlnCtrl::x_of(utime time) const {
    return kNameWidth + day_.column_of(time, width_of(grid_.ruler()));
}

utime TmlnCtrl::time_at(int x) const {
    return day_.time_at(x - kNameWidth, width_of(grid_.ruler()));
}

// Asks the time zone, because clock_hour() assumes that clocks change between two and three. In
// some zones they change at another hour.
int TmlnCtrl::hour_label(int column) const {
    if (grid_.hours == 24) return column;
    const SYSTEMTIME local = utime_to_localstm(day_.start() + column * kHour);
    return local.wHour;
}

// ---- The user

int TmlnCtrl::OnMousePress(MouseEvent* event) {
    if (is_dragging()) return 1;
    SetFocus();
    pressed_ = grid().hit(event->point);
    const bool left = event->keys & MK_LBUTTON;
    if (pressed_.area == Area::kName || pressed_.area == Area::kCorner) {
        if (!left) return 0;
        drag_ = Drag::kButton;
    } else if (pressed_.area == Area::kNone) {
        return 0;
    } else if (begin_range(*event)) {
        drag_ = Drag::kRange;
    } else if (left && IsStyle(timeline_style::kThumbBar)) {
        drag_ = Drag::kBar;
    } else {
        return 0;
    }
    begin_drag();
    return drag_ == Drag::kBar ? OnMouseMove(event) : 1;
}

// Begins a new range, or drags one end of the present one; the other end is then the anchor. False
// when the press does neither.
bool TmlnCtrl::begin_range(const MouseEvent& event) {
    if (!IsStyle(timeline_style::kThumbRange)) return false;
    const auto grips = [&](utime end) {
        return !range_.empty() && std::abs(x_of(end) - event.point.x) <= kHandleReach;
    };
    range_before_drag_ = range_;
    if (event.keys & (MK_RBUTTON | MK_SHIFT)) {
        range_.anchor = range_.other = time_at(event.point.x);
    } else if (grips(range_.end())) {
        range_ = {range_.start(), range_.end()};
    } else if (grips(range_.start())) {
        range_ = {range_.end(), range_.start()};
    } else {
        return false;
    }
    return true;
}

int TmlnCtrl::OnMouseMove(MouseEvent* event) {
    if (!is_dragging()) return 0;
    const utime time = time_at(event->point.x);
    if (drag_ == Drag::kRange) {
        range_.other = time;
        repaint();
    } else if (drag_ == Drag::kBar) {
        move_bar(time);
        tell(kBarDragged, bar_, bar_);
    }
    return 1;
}

int TmlnCtrl::OnMouseRelease(MouseEvent* event) {
    if (!end_drag()) return 0;
    if (drag_ == Drag::kBar) {
        move_bar(time_at(event->point.x));
        tell(kBarSet, bar_, bar_);
    } else if (drag_ == Drag::kRange) {
        tell(kRangeSet, range_.start(), range_.end());
    } else if (grid().hit(event->point) == pressed_) {
        click(pressed_);
    }
    return 1;
}

void TmlnCtrl::drag_lost() {
    if (drag_ == Drag::kRange) range_ = range_before_drag_;
}

void TmlnCtrl::click(HourGrid::Hit button) {
    if (button.area == Area::kName) {
        Cam& cam = cams_[button.row];
        if (!cam.enabled) return;
        cam.selected = !cam.selected;
        return tell({{nullptr, 0, kCamToggled}, button.row, cam.selected});
    }
    const auto left_out = [](const Cam& cam) { return cam.enabled && !cam.selected; };
    const bool select = std::any_of(cams_.begin(), cams_.end(), left_out);
    for (Cam& cam : cams_) cam.selected = select && cam.enabled;
    tell({{nullptr, 0, kAllToggled}, 0, select});
}

int TmlnCtrl::OnKeyPress(KeyEvent* event) {
    const bool arrow = event->key == VK_LEFT || event->key == VK_RIGHT;
    if (!arrow || is_dragging() || !IsStyle(timeline_style::kThumbBar))
        return HourCtrl::OnKeyPress(event);
    const utime step = is_key_down(VK_CONTROL) ? kMinute : kSecond;
    const bool back = event->key == VK_LEFT;
    move_bar(back ? bar_ - step : bar_ + step);
    tell({{nullptr, 0, kBarSet}, 0, back, bar_, bar_});
    return 1;
}

// ---- Painting

// Corner and names lie on the same ground as the ruler.
void TmlnCtrl::paint(HDC dc, const Drawing& drawing) {
    drawing.Draw(IDDRI_TMLN_TIME, dc, {0, 0, kNameWidth, client().bottom});
    HourCtrl::paint(dc, drawing);
    spans_await_paint_ = false;
}

void TmlnCtrl::paint_body(HDC dc, const Drawing& drawing) {
    const HourGrid now = grid();
    for (int row = 0; row < now.rows; ++row) {
        if (cams_[row].selected) drawing.Draw(IDDRI_TMLN_CAM_SEL, dc, now.strip(row));
    }
    paint_hour_lines(dc);
    paint_spans(dc, drawing);
    if (!range_.empty()) paint_range(dc, drawing);
}

void TmlnCtrl::paint_spans(HDC dc, const Drawing& drawing) const {
    Pixel colours[kTmlnTypeCount];
    for (int type = 0; type < kTmlnTypeCount; ++type)
        colours[type] = pixel_of(GetColorFromId(IDDRI_TMLN_TYPE0 + type, &drawing));
    const HourGrid now = grid();
    std::vector<int8_t> types(width_of(now.ruler()));
    for (int row = 0; row < now.rows; ++row) {
        const RECT strip = now.strip(row);
        if (!RectVisible(dc, &strip)) continue;
        const RECT video{strip.left, strip.top + kSpanInset - 1, strip.right,
                         strip.bottom - kSpanInset};
        day_.draw_video(row, types);
        fill_columns(dc, video, types, colours);
        day_.draw_audio(row, types);
        fill_columns(dc,
                     {video.left, video.bottom + 1, video.right, video.bottom + 1 + kAudioHeight},
                     types, colours);
    }
}

void TmlnCtrl::paint_range(HDC dc, const Drawing& drawing) const {
    const int left = x_of(range_.start()), right = x_of(range_.end()), bottom = client().bottom;
    drawing.Draw(IDDRI_TMLN_THUMBRANGE, dc, {left, kRulerHeight, right, bottom}, kBandOpacity);
    drawing.Draw(IDDRI_TMLN_THUMBRANGE_START, dc, {left - 1, kRulerHeight, left + 1, bottom});
    drawing.Draw(IDDRI_TMLN_THUMBRANGE_END, dc, {right - 1, kRulerHeight, right + 1, bottom});
}

void TmlnCtrl::paint_over_ruler(HDC dc, const Drawing& drawing) {
    for (const utime time : bookmarks_) {
        if (time == day_.clamped(time))
            drawing.DrawCentered(IDDRI_TMLN_BMK, dc,
                                 {x_of(time), kRulerHeight / 3, x_of(time), kRulerHeight});
    }
    if (!IsStyle(timeline_style::kThumbBar)) return;
    const int x = x_of(bar_);
    const RECT knob{x - kKnobRadius, 0, x + kKnobRadius, 2 * kKnobRadius};
    drawing.Draw(IDDRI_TMLN_THUMBBAR, dc, {x - 1, kKnobRadius, x + 1, client().bottom});
    fill_pie(dc, knob, 0, 360, GetColorFromId(IDDRI_TMLN_THUMBBAR));
}

void TmlnCtrl::paint_name(HDC dc, const Drawing& drawing, int row) {
    const Cam& cam = cams_[row];
    const bool hover = hovered() == HourGrid::Hit{Area::kName, row};
    const auto [face, ink] =
        !cam.enabled   ? std::pair(IDDRI_TMLN_CAM_DISABLED, IDDRI_TMLN_CAM_DISABLED_TCOLOR)
        : cam.selected ? std::pair(IDDRI_TMLN_CAM_PRESSED, IDDRI_TMLN_CAM_PRESSED_TCOLOR)
        : hover        ? std::pair(IDDRI_TMLN_CAM_HOVER, IDDRI_TMLN_CAM_HOVER_TCOLOR)
                       : std::pair(IDDRI_TMLN_CAM, IDDRI_TMLN_CAM_TCOLOR);
    const RECT cell = grid().name(row);
    const RECT button{cell.left, cell.top, cell.right - kNameGap, cell.bottom - 1};
    drawing.Draw(face, dc, button);
    draw_text(dc, names_[row], inflated(button, -kNameInset, 0), ink, IDFTI_TMLN_CAM, kOneLine);
}

void TmlnCtrl::paint_corner(HDC dc, const Drawing& drawing) {
    const bool hover = hovered().area == Area::kCorner;
    const auto [face, ink] =
        !IsEnableWnd() ? std::pair(IDDRI_TMLN_CORNER_DISABLED, IDDRI_TMLN_CORNER_DISABLED_TCOLOR)
        : hover && is_dragging()
            ? std::pair(IDDRI_TMLN_CORNER_PRESSED, IDDRI_TMLN_CORNER_PRESSED_TCOLOR)
        : hover ? std::pair(IDDRI_TMLN_CORNER_HOVER, IDDRI_TMLN_CORNER_HOVER_TCOLOR)
                : std::pair(IDDRI_TMLN_CORNER, IDDRI_TMLN_CORNER_TCOLOR);
    const RECT button{0, kKnobRadius, kNameWidth - kNameGap, kRulerHeight - 1};
    drawing.Draw(face, dc, button);
    draw_text(dc, LoadStringW(u"IDS_CORNER_ALL_CAMS"), inflated(button, -kNameInset, 0), ink,
              IDFTI_TMLN_CAM, kOneLine);
}

}  // namespace zn
