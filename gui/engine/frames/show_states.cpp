// How a window changes between normal, minimised, maximised and full screen.
#include "gui/engine/frames/popup_skin_engine.h"
#include "platform/desktop/tree/monitors.h"

namespace zn {
namespace {

// Cuts a rectangle that is larger than the room.
RECT within(const RECT& rect, const RECT& room) {
    RECT cut = rect;
    if (width_of(rect) > width_of(room)) cut.left = room.left, cut.right = room.right;
    if (height_of(rect) > height_of(room)) cut.top = room.top, cut.bottom = room.bottom;
    return cut;
}

}  // namespace

void PopupSkinEngine::ShowWnd(uint32_t state) {
    const HWND window = hwnd();
    // `state_` is kShowShown from the start, although a new window is still hidden.
    if (!window || (state == state_ && (state != kShowShown || IsShowWnd()))) return;
    const bool was_minimized = state_ == kShowMinimized;
    state_ = state;
    switch (state) {
        case kShowShown:
            show_window(window, SW_SHOW);
            break;
        case kShowHidden:
            show_window(window, SW_HIDE);
            break;
        case kShowMinimized:
            show_window(window, SW_MINIMIZE);
            break;
        case kShowNormal:
            if (was_minimized) return place(placement_);
            return place(placement_ == kShowFullScreen ? before_full_screen_ : kShowNormal);
        case kShowFullScreen:
            if (placement_ != kShowFullScreen) before_full_screen_ = placement_;
            return place(kShowFullScreen);
        case kShowMaximized:
            return place(kShowMaximized);
    }
}

void PopupSkinEngine::apply_edges() {
    const int caption = bar_ && placement_ != kShowFullScreen ? bar_->height : 0;
    SetBorder(placement_ == kShowNormal ? normal_border_ : RECT{}, 0);
    SetNcArea(kNcCapBar, {0, caption, 0, 0}, 0);
}

void PopupSkinEngine::place(ShowState placement) {
    const HWND window = hwnd();
    if (placement_ == kShowNormal) {
        normal_rect_ = window_rect(window);
        GetBorder(&normal_border_);
    }
    const HWND layer = placement == kShowFullScreen    ? HWND_TOPMOST
                       : placement_ == kShowFullScreen ? HWND_NOTOPMOST
                                                       : HWND_TOP;
    state_ = placement_ = placement;
    apply_edges();

    const MONITORINFOEXW monitor = monitor_of(window);
    const RECT rect = placement == kShowFullScreen  ? monitor.rcMonitor
                      : placement == kShowMaximized ? monitor.rcWork
                                                    : within(normal_rect_, monitor.rcWork);
    set_window_pos(window, layer, rect.left, rect.top, width_of(rect), height_of(rect),
                   SWP_FRAMECHANGED);
    lay_out_bar();
    show_window(window, IsStyle(WS_MINIMIZE) ? SW_RESTORE : SW_SHOW);
    update_window(window);
}

void PopupSkinEngine::take_size(const RcRule& rule) {
    RECT wanted{0, 0, rule.right.value() - (rule.right.IsFixed() ? rule.left.value() : 0),
                rule.bottom.value() - (rule.bottom.IsFixed() ? rule.top.value() : 0)};
    if (is_empty(wanted)) return;
    if (IsWndType(kWndFrame)) wanted = within(wanted, monitor_of(hwnd()).rcWork);
    const SIZE size = CRect(wanted).Size();
    if (placement_ != kShowNormal) {
        normal_rect_ = CRect(CRect(normal_rect_).TopLeft(), size);
        return;
    }
    set_window_pos(hwnd(), nullptr, 0, 0, size.cx, size.cy,
                   SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

}  // namespace zn
