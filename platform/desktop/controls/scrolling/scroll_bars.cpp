#include "platform/desktop/controls/scrolling/scroll_bars.h"

#include <algorithm>
#include <utility>

#include "platform/desktop/controls/scrolling/scroll_bar.h"
#include "platform/desktop/tree/painting.h"
#include "platform/drawing/drawing.h"

namespace platform {
namespace {

constexpr char16_t kProperty[] = u"ZN scroll bars";
constexpr uint32_t kBarStyles[] = {WS_HSCROLL, WS_VSCROLL};

// Repeats the command of an arrow or of the track while the mouse button is held on it. No window
// uses this id for a timer of its own.
constexpr uint32_t kRepeatTimer = 0xFFFF5B01;
constexpr uint32_t kFirstRepeatMs = 350, kRepeatMs = 50;

class WindowBars {
 public:
    static WindowBars* find(HWND window) {
        return reinterpret_cast<WindowBars*>(window_property(window, kProperty));
    }
    static WindowBars* of(HWND window);

    void show(int bar, bool shown);
    void set_look(const ScrollBarLook& look);
    const ScrollBarLook& bar_look() const { return look_; }
    void invalidate(int bar) const;
    void paint(HDC dc) const;

    ScrollBar bars[2] = {{false}, {true}};

 private:
    struct Spot {
        int bar = SB_HORZ, part = ScrollBar::kNoPart;
        bool operator==(const Spot&) const = default;
        explicit operator bool() const { return part != ScrollBar::kNoPart; }
    };

    Param handle(uint32_t message, Param wParam, Param lParam);
    bool follow_held_button(uint32_t message, Param wParam, Param lParam);
    void recalculate_frame() const;
    RECT bar_rect(int bar) const;  // in client coordinates; SB_BOTH: the corner
    Spot spot_at(POINT point) const;
    void paint_part(HDC dc, Spot spot, const RECT& rect) const;
    void heat(Spot spot);
    void press(POINT at);
    void drag(POINT to);
    void release();
    void tell(int bar, int code) const;

    HWND window_ = nullptr;
    WindowProc inherited_{};
    ScrollBarLook look_;
    Spot hot_, held_;
    POINT pointer_{};
    int grip_ = 0;  // where the thumb is held, from its start
    bool took_capture_ = false;
};

WindowBars* WindowBars::of(HWND window) {
    if (WindowBars* const known = find(window)) return known;
    const auto made = std::make_shared<WindowBars>();
    if (!add_last_hook(window, [made] {})) return nullptr;
    made->window_ = window;
    const auto procedure = [](void* self, HWND, uint32_t message, Param wParam, Param lParam) {
        return static_cast<WindowBars*>(self)->handle(message, wParam, lParam);
    };
    made->inherited_ = subclass_window(window, {procedure, made.get()});
    set_window_property(window, kProperty, as_param(made.get()));
    change_style_bits(window, WS_HSCROLL | WS_VSCROLL, 0);
    return made.get();
}

void WindowBars::recalculate_frame() const {
    set_window_pos(window_, nullptr, 0, 0, 0, 0,
                   SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void WindowBars::show(int bar, bool shown) {
    if (std::exchange(bars[bar].shown, shown) == shown) return;
    change_style_bits(window_, kBarStyles[bar], shown ? kBarStyles[bar] : 0);
    recalculate_frame();
}

void WindowBars::set_look(const ScrollBarLook& look) {
    look_ = look;
    if (bars[SB_HORZ].shown || bars[SB_VERT].shown) recalculate_frame();
}

RECT WindowBars::bar_rect(int bar) const {
    const RECT client = client_rect(window_);
    const int right = client.right + (bars[SB_VERT].shown ? look_.thickness : 0);
    const int bottom = client.bottom + (bars[SB_HORZ].shown ? look_.thickness : 0);
    if (bar == SB_VERT) return {client.right, 0, right, client.bottom};
    if (bar == SB_HORZ) return {0, client.bottom, client.right, bottom};
    return {client.right, client.bottom, right, bottom};
}

WindowBars::Spot WindowBars::spot_at(POINT point) const {
    for (const int bar : {SB_HORZ, SB_VERT}) {
        const RECT whole = bar_rect(bar);
        if (contains(whole, point)) return {bar, bars[bar].part_at(point, whole, look_)};
    }
    return {};
}

void WindowBars::invalidate(int bar) const {
    const RECT rect = bar_rect(bar);
    if (!is_empty(rect)) redraw_window(window_, &rect, RDW_INVALIDATE | RDW_FRAME);
}

void WindowBars::paint_part(HDC dc, Spot spot, const RECT& rect) const {
    if (is_empty(rect)) return;
    const bool usable = spot.bar == SB_BOTH ||
                        (bars[spot.bar].is_needed() && !(window_style(window_) & WS_DISABLED));
    const uint32_t state = !usable         ? CDIS_DISABLED
                           : spot == held_ ? CDIS_SELECTED
                           : spot == hot_  ? CDIS_HOT
                                           : 0;
    const NMSCROLLBARDRAW part{{window_, window_id(window_), NM_SCROLLBARDRAW},
                               CDDS_ITEMPREPAINT,
                               dc,
                               rect,
                               spot.part,
                               state,
                               spot.bar};
    fill_rect(dc, rect, look_.background == CLR_INVALID ? look::kPanel : look_.background);
    const Param answer =
        send_message(window_parent(window_), WM_NOTIFY, part.hdr.idFrom, as_param(&part));
    if (!(answer & CDRF_SKIPDEFAULT)) draw_scroll_part(part);
}

void WindowBars::paint(HDC dc) const {
    const POINT client_corner =
        client_to_screen(window_, POINT{}) - CRect(window_rect(window_)).TopLeft();
    for (const int bar : {SB_HORZ, SB_VERT}) {
        const RECT whole = moved(bar_rect(bar), client_corner);
        for (const int part : ScrollBar::kParts)
            paint_part(dc, {bar, part}, bars[bar].part_rect(part, whole, look_));
    }
    paint_part(dc, {SB_BOTH, SB_PAGEUP}, moved(bar_rect(SB_BOTH), client_corner));
}

void WindowBars::heat(Spot spot) {
    if (spot == hot_) return;
    invalidate(std::exchange(hot_, spot).bar);
    invalidate(spot.bar);
}

void WindowBars::tell(int bar, int code) const {
    const bool of_thumb = code == SB_THUMBTRACK || code == SB_THUMBPOSITION;
    send_message(window_, bar == SB_VERT ? WM_VSCROLL : WM_HSCROLL,
                 make_param(code, of_thumb ? bars[bar].tracked : 0), 0);
}

void WindowBars::press(POINT at) {
    const Spot spot = spot_at(at);
    if (!spot) return;
    took_capture_ = capture_window() != window_;
    if (took_capture_) set_capture_window(window_);
    held_ = spot;
    pointer_ = at;
    ScrollBar& bar = bars[spot.bar];
    invalidate(spot.bar);
    if (spot.part == SB_THUMBTRACK) {
        grip_ =
            bar.along(at - CRect(bar.part_rect(spot.part, bar_rect(spot.bar), look_)).TopLeft());
        bar.tracked = bar.position;
        bar.thumb_is_held = true;
    } else {
        start_timer(window_, kRepeatTimer, kFirstRepeatMs);
        tell(spot.bar, spot.part);
    }
}

void WindowBars::drag(POINT to) {
    ScrollBar& bar = bars[held_.bar];
    const bool along_the_bar = bar.along(to) != bar.along(pointer_);
    pointer_ = to;
    if (!bar.thumb_is_held || !along_the_bar) return;
    const int position = bar.position_at(bar.along(to) - grip_, bar_rect(held_.bar), look_);
    if (std::exchange(bar.tracked, position) == position) return;
    invalidate(held_.bar);
    tell(held_.bar, SB_THUMBTRACK);
}

void WindowBars::release() {
    const Spot was = std::exchange(held_, {});
    stop_timer(window_, kRepeatTimer);
    if (took_capture_ && capture_window() == window_) set_capture_window(nullptr);
    if (was.part == SB_THUMBTRACK) tell(was.bar, SB_THUMBPOSITION);
    bars[was.bar].thumb_is_held = false;
    invalidate(was.bar);
    tell(was.bar, SB_ENDSCROLL);
}

// True for a message that the window is not to see.
bool WindowBars::follow_held_button(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_MOUSEMOVE) return drag(point_of(lParam)), true;
    if (message == WM_LBUTTONUP) return release(), true;
    if (message == WM_CAPTURECHANGED || message == WM_CANCELMODE) release();
    if (message != WM_TIMER || static_cast<uint32_t>(wParam) != kRepeatTimer) return false;
    start_timer(window_, kRepeatTimer, kRepeatMs);
    // Paging ends by itself when the thumb arrives under the pointer.
    if (spot_at(pointer_) == held_) tell(held_.bar, held_.part);
    return true;
}

Param WindowBars::handle(uint32_t message, Param wParam, Param lParam) {
    if (held_ && follow_held_button(message, wParam, lParam)) return 0;
    const auto pointer = [&] { return screen_to_client(window_, point_of(lParam)); };
    switch (message) {
        case WM_NCHITTEST:
            if (contains(bar_rect(SB_VERT), pointer())) return HTVSCROLL;
            if (contains(bar_rect(SB_HORZ), pointer())) return HTHSCROLL;
            break;
        case WM_NCLBUTTONDOWN:
        case WM_NCLBUTTONDBLCLK:
            if (wParam == HTVSCROLL || wParam == HTHSCROLL) return press(pointer()), 0;
            break;
        case WM_NCMOUSEMOVE:
            heat(spot_at(pointer()));
            break;
        case WM_MOUSEMOVE:
            heat(spot_at(point_of(lParam)));
            break;
        case WM_MOUSELEAVE:
            heat({});
            break;
        case WM_ENABLE:
            invalidate(SB_HORZ), invalidate(SB_VERT);
            break;
    }
    const Param answer = inherited_(window_, message, wParam, lParam);
    if (message == WM_NCCALCSIZE && lParam) {
        RECT& client = record_of<RECT>(lParam);
        if (bars[SB_VERT].shown)
            client.right = std::max(client.left, client.right - look_.thickness);
        if (bars[SB_HORZ].shown)
            client.bottom = std::max(client.top, client.bottom - look_.thickness);
    } else if (message == WM_NCPAINT && (bars[SB_HORZ].shown || bars[SB_VERT].shown)) {
        const HDC dc = get_window_dc(window_);
        paint(dc);
        release_dc(dc);
    }
    return answer;
}

bool is_bar(int bar) { return bar == SB_HORZ || bar == SB_VERT; }

}  // namespace

int set_scroll_info(HWND window, int which, const SCROLLINFO& info) {
    WindowBars* const both = is_bar(which) ? WindowBars::of(window) : nullptr;
    if (!both) return 0;
    ScrollBar& bar = both->bars[which];
    const ScrollBar before = bar;
    bar.take(info);
    if (bar != before) both->invalidate(which);
    if (info.fMask & (SIF_RANGE | SIF_PAGE)) {
        both->show(which, bar.is_needed() || (info.fMask & SIF_DISABLENOSCROLL));
    }
    return scroll_pos(window, which);
}

int set_scroll_pos(HWND window, int bar, int position) {
    return set_scroll_info(window, bar, {sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, position, 0});
}

SCROLLINFO scroll_info(HWND window, int which) {
    const WindowBars* const both = is_bar(which) ? WindowBars::find(window) : nullptr;
    const ScrollBar bar = both ? both->bars[which] : ScrollBar{};
    return {sizeof(SCROLLINFO),
            SIF_ALL,
            bar.least,
            bar.most,
            bar.page,
            bar.position,
            bar.thumb_is_held ? bar.tracked : bar.position};
}

int scroll_pos(HWND window, int bar) { return scroll_info(window, bar).nPos; }

int scrolled_position(HWND window, int bar, Param wParam, int line) {
    SCROLLINFO info = scroll_info(window, bar);
    // A page leaves one line of the previous page in view.
    const int page = std::max(info.nPage - line, line);
    switch (low_word(wParam)) {
        case SB_LINEUP:
            info.nPos -= line;
            break;
        case SB_LINEDOWN:
            info.nPos += line;
            break;
        case SB_PAGEUP:
            info.nPos -= page;
            break;
        case SB_PAGEDOWN:
            info.nPos += page;
            break;
        case SB_TOP:
            info.nPos = info.nMin;
            break;
        case SB_BOTTOM:
            info.nPos = info.nMax;
            break;
        case SB_THUMBPOSITION:
        case SB_THUMBTRACK:
            info.nPos =
                low_word(info.nTrackPos) == high_word(wParam) ? info.nTrackPos : high_word(wParam);
    }
    ScrollBar limits{};
    limits.take(info);
    return limits.position;
}

void set_scroll_bar_look(HWND window, const ScrollBarLook& look) {
    if (WindowBars* const both = WindowBars::of(window)) both->set_look(look);
}

ScrollBarLook scroll_bar_look(HWND window) {
    const WindowBars* const both = WindowBars::find(window);
    return both ? both->bar_look() : ScrollBarLook();
}

void paint_scroll_bars(HWND window, HDC dc) {
    if (const WindowBars* const both = WindowBars::find(window)) both->paint(dc);
}

}  // namespace platform
