#include "platform/desktop/controls/control.h"

#include <algorithm>
#include <utility>

#include "platform/drawing/drawing.h"

namespace platform {
namespace {

constexpr int kLinesToANotch = 3;

// Where a view that begins at `start` has to begin so that it shows from..to, moved as little as
// possible. If it is too short for that, it shows the beginning.
int start_that_shows(int start, int length, int from, int to) {
    return std::min(std::max(start, to - length), from);
}

}  // namespace

NativeControl::NativeControl(const char16_t* window_class, int cursor)
    : window_class_(window_class) {
    register_window_class(window_class, CS_DBLCLKS, nullptr, LoadCursor(cursor));
}

bool NativeControl::Create(uint32_t style, const RECT& rect, CWnd* parent, uint32_t id) {
    return CWnd::Create(window_class_, nullptr, style, rect, parent, id);
}

Param NativeControl::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    switch (message) {
        case WM_PAINT:
            paint(reinterpret_cast<HDC>(wParam));
            return 0;
        case WM_ERASEBKGND:
            return 1;
        case WM_GETFONT:
            return as_param(font_);
        case WM_SETFONT:
            font_ = reinterpret_cast<HFONT>(wParam);
            [[fallthrough]];
        case WM_SIZE:
        case WM_STYLECHANGED:
            Invalidate(false);
            layout_event();
            return 0;
        case WM_ENABLE:
            Invalidate(false);
            return 0;
        case WM_SETFOCUS:
        case WM_KILLFOCUS:
            Invalidate(false);
            focus_event(message == WM_SETFOCUS, window_of(wParam));
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            press(wParam, lParam, message == WM_LBUTTONDBLCLK);
            return 0;
        case WM_MOUSEMOVE:
            move_event(point_of(lParam));
            return 0;
        case WM_LBUTTONUP:
            release(point_of(lParam));
            return 0;
        case WM_CAPTURECHANGED:
            pressed_ = false;
            return 0;
        case WM_KEYDOWN:
            key_event(wParam);
            return 0;
        case WM_CHAR:
            character_event(static_cast<char16_t>(wParam));
            return 0;
        case WM_GETDLGCODE:
            return wants_key(wParam) ? DLGC_WANTALLKEYS : 0;
        case WM_HSCROLL:
            scroll_to({scrolled_position(m_hWnd, SB_HORZ, wParam, scroll_step().cx), scrolled_.y});
            return 0;
        case WM_VSCROLL:
            scroll_to({scrolled_.x, scrolled_position(m_hWnd, SB_VERT, wParam, scroll_step().cy)});
            return 0;
        case WM_MOUSEWHEEL:
            if (turn_wheel(static_cast<int16_t>(high_word(wParam)))) return 0;
    }
    return CWnd::DefWindowProc(message, wParam, lParam);
}

void NativeControl::paint(HDC given) {
    const HDC dc = given ? given : begin_paint(m_hWnd);
    {
        const SavedDc saved(dc);
        const RECT all = client();
        IntersectClipRect(dc, all.left, all.top, all.right, all.bottom);
        SelectObject(dc, default_font());
        SelectObject(dc, font_);
        SetBkMode(dc, TRANSPARENT);
        paint_event(dc);
    }
    if (!given) release_dc(dc);
}

void NativeControl::press(Param wParam, Param lParam, bool twice) {
    if (capture_window() != m_hWnd) SetCapture();
    pressed_ = true;
    press_event(point_of(lParam), static_cast<uint32_t>(wParam), twice);
}

void NativeControl::release(POINT at) {
    if (!std::exchange(pressed_, false)) return;
    ReleaseCapture();
    release_event(at);
}

// With Shift, or when the whole height is in view, the wheel scrolls sideways. False when there is
// nothing to scroll: then the parent gets the message.
bool NativeControl::turn_wheel(int distance) {
    const SIZE content = content_size(), step = scroll_step();
    const bool down = content.cy > height_of(view()) && !is_key_down(VK_SHIFT);
    if (!down && !(content.cx > width_of(view()) && has_style(WS_HSCROLL))) return false;
    const int notch =
        down ? std::min(kLinesToANotch * step.cy, height_of(view())) : kLinesToANotch * step.cx;
    const int by = -distance * notch / WHEEL_DELTA;
    scroll_to(scrolled_ + (down ? POINT{0, by} : POINT{by, 0}));
    return true;
}

int NativeControl::line_height() const { return std::max(1, font_metrics(font_).tmHeight); }

bool NativeControl::tell_parent(uint32_t code) {
    const auto alive = life();
    send_message(window_parent(m_hWnd), WM_COMMAND, make_param(GetDlgCtrlID(), code),
                 as_param(m_hWnd));
    return *alive && m_hWnd;
}

bool NativeControl::notify_parent(int32_t code, NMHDR& record, Param* answer) {
    const auto alive = life();
    record = {m_hWnd, GetDlgCtrlID(), code};
    const Param result =
        send_message(window_parent(m_hWnd), WM_NOTIFY, record.idFrom, as_param(&record));
    if (answer) *answer = result;
    return *alive && m_hWnd;
}

bool NativeControl::take_focus() {
    const auto alive = life();
    SetFocus();
    return *alive && m_hWnd;
}

COLORREF NativeControl::ask_colours(uint32_t message, HDC dc, COLORREF usual_background) {
    SetTextColor(dc, look::kText);
    const Param brush =
        send_message(window_parent(m_hWnd), message, as_param(dc), as_param(m_hWnd));
    const COLORREF chosen = brush_colour(reinterpret_cast<HBRUSH>(brush));
    if (!IsWindowEnabled()) SetTextColor(dc, look::kFaint);
    SetBkMode(dc, TRANSPARENT);
    return chosen == CLR_INVALID ? usual_background : chosen;
}

void NativeControl::scroll_to(POINT place) {
    const SIZE content = content_size();
    const RECT seen = view();
    place = {std::max(0, std::min(place.x, content.cx - width_of(seen))),
             std::max(0, std::min(place.y, content.cy - height_of(seen)))};
    const POINT by = std::exchange(scrolled_, place) - place;
    if (by == POINT{}) return;
    if (has_style(WS_HSCROLL)) set_scroll_pos(m_hWnd, SB_HORZ, place.x);
    if (has_style(WS_VSCROLL)) set_scroll_pos(m_hWnd, SB_VERT, place.y);
    scroll_event(by);
}

void NativeControl::reveal(const RECT& r) {
    const RECT seen = view();
    if (is_empty(seen)) return;
    scroll_to({start_that_shows(scrolled_.x, width_of(seen), r.left, r.right),
               start_that_shows(scrolled_.y, height_of(seen), r.top, r.bottom)});
}

// The size of the view or, if the content fits without scroll bars, its size without them. This
// removes two bars that are needed only because of each other.
SIZE NativeControl::room_for_content() {
    const RECT seen = view();
    const int thickness = is_empty(seen) ? 0 : scroll_bar_look(m_hWnd).thickness;
    const SIZE content = content_size();
    const SIZE bare{width_of(seen) + (has_style(WS_VSCROLL) ? thickness : 0),
                    height_of(seen) + (has_style(WS_HSCROLL) ? thickness : 0)};
    const bool fits = content.cx <= bare.cx && content.cy <= bare.cy;
    return fits ? bare : SIZE{width_of(seen), height_of(seen)};
}

// A bar that comes or goes changes the size of the view, and that calls this function again. So the
// sizes are asked for anew for each bar.
void NativeControl::update_scroll_bars() {
    if (!m_hWnd) return;
    for (const int bar : {SB_VERT, SB_HORZ}) {
        const bool upright = bar == SB_VERT;
        const int content = upright ? content_size().cy : content_size().cx;
        const int room = std::max(1, upright ? room_for_content().cy : room_for_content().cx);
        if (!shows_bar(bar) || (content <= room && !has_style(upright ? WS_VSCROLL : WS_HSCROLL)))
            continue;
        set_scroll_info(m_hWnd, bar,
                        {sizeof(SCROLLINFO), SIF_ALL, 0, content - 1, room,
                         upright ? scrolled_.y : scrolled_.x, 0});
    }
    scroll_to(scrolled_);
}

}  // namespace platform
