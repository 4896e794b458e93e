// What a window does with the messages that nobody else has handled.
#include <algorithm>

#include "platform/desktop/input/activation.h"
#include "platform/desktop/input/input.h"
#include "platform/desktop/input/routing.h"
#include "platform/desktop/tree/monitors.h"
#include "platform/desktop/tree/node.h"
#include "platform/drawing/drawing.h"

namespace platform {
namespace {

using desktop::Node;
using desktop::with_node;

constexpr int kBorder = 1;
constexpr int kFrame = 4;
constexpr int kScrollBar = 16;
constexpr Param kSystemCommandBits = 0xFFF0;

int border_of(HWND window) {
    const uint32_t style = window_style(window);
    return style & WS_THICKFRAME ? kFrame : style & WS_BORDER ? kBorder : 0;
}

int hit_test(HWND window, POINT at) {
    if (contains(client_rect(window), screen_to_client(window, at))) return HTCLIENT;
    const RECT whole = window_rect(window);
    if (!contains(whole, at)) return HTNOWHERE;
    if (!(window_style(window) & WS_THICKFRAME)) return HTBORDER;
    constexpr int kCodes[3][3] = {{HTTOPLEFT, HTTOP, HTTOPRIGHT},
                                  {HTLEFT, HTBORDER, HTRIGHT},
                                  {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
    const RECT inner = inflated(whole, -kFrame, -kFrame);
    return kCodes[(at.y >= inner.top) + (at.y >= inner.bottom)]
                 [(at.x >= inner.left) + (at.x >= inner.right)];
}

void paint_border(HWND window) {
    if (!border_of(window)) return;
    const RECT whole = window_rect(window);
    const RECT client =
        moved(client_to_screen(window, client_rect(window)), -desktop::corner(whole));
    const HDC dc = get_window_dc(window);
    ExcludeClipRect(dc, client.left, client.top, client.right, client.bottom);
    // A sizing frame has the colour of the background, because it must not show around a window
    // that fills the screen.
    fill_rect(dc, desktop::at_origin(whole),
              window_style(window) & WS_THICKFRAME ? look::kWindow : look::kFaint);
    release_dc(dc);
}

bool erase(HWND window, HDC dc) {
    const HBRUSH brush = with_node(window, [](Node& node) { return node.brush; });
    const RECT client = client_rect(window);
    if (brush) FillRect(dc, &client, brush);
    return brush != nullptr;
}

// The parents are asked first.
bool choose_cursor(HWND window, Param wParam, Param lParam) {
    if (send_message(window_parent(window), WM_SETCURSOR, wParam, lParam)) return true;
    if (window_of(wParam) != window) return false;
    const int code = low_word(lParam);
    const HCURSOR own = with_node(window, [](Node& node) { return node.cursor; });
    set_cursor(code == HTCLIENT && own ? own : LoadCursor(desktop::cursor_of_edge(code)));
    return false;
}

void keep_within_limits(HWND window, WINDOWPOS& pos) {
    if (pos.flags & SWP_NOSIZE ||
        (window_style(window) & (WS_THICKFRAME | WS_CHILD)) != WS_THICKFRAME)
        return;
    const MINMAXINFO limits = desktop::size_limits(window);
    pos.cx = std::max(std::min(pos.cx, limits.ptMaxTrackSize.x), limits.ptMinTrackSize.x);
    pos.cy = std::max(std::min(pos.cy, limits.ptMaxTrackSize.y), limits.ptMinTrackSize.y);
}

void set_redraw(HWND window, bool on) {
    with_node(window, [on](Node& node) { node.redraw = on; });
    if (on) mark_for_paint(top_level_of(window), true);  // for what became invalid meanwhile
}

void obey(HWND window, Param command) {
    if (command == SC_CLOSE) send_message(window, WM_CLOSE, 0, 0);
    if (command == SC_MINIMIZE) show_window(window, SW_MINIMIZE);
    if (command == SC_RESTORE) show_window(window, SW_RESTORE);
}

void ask_for_help(HWND window) {
    const HELPINFO about{window_id(window), window, cursor_position()};
    send_message(window, WM_HELP, 0, as_param(&about));
}

}  // namespace

const WindowProc kDesktopDefault{
    [](void*, HWND window, uint32_t message, Param wParam, Param lParam) {
        return default_window_proc(window, message, wParam, lParam);
    },
    nullptr};

int system_metric(int which) {
    switch (which) {
        case SM_CXSCREEN:
        case SM_CYSCREEN: {
            const RECT screen = primary_monitor().rcMonitor;
            return which == SM_CXSCREEN ? width_of(screen) : height_of(screen);
        }
        case SM_CXBORDER:
        case SM_CYBORDER:
            return kBorder;
        case SM_CXFRAME:
        case SM_CYFRAME:
            return kFrame;
        case SM_CXVSCROLL:
        case SM_CYVSCROLL:
        case SM_CXHSCROLL:
        case SM_CYHSCROLL:
            return kScrollBar;
    }
    return 0;
}

Param default_window_proc(HWND window, uint32_t message, Param wParam, Param lParam) {
    switch (message) {
        case WM_NCCALCSIZE:
            if (lParam)
                InflateRect(&record_of<RECT>(lParam), -border_of(window), -border_of(window));
            return 0;
        case WM_WINDOWPOSCHANGING:
            return keep_within_limits(window, record_of<WINDOWPOS>(lParam)), 0;
        case WM_NCPAINT:
            return paint_border(window), 0;
        case WM_ERASEBKGND:
            return erase(window, reinterpret_cast<HDC>(wParam));
        case WM_PAINT:
            return 0;  // nothing to draw
        case WM_SETREDRAW:
            return set_redraw(window, wParam), 0;
        case WM_SETFONT:
            with_node(window, [=](Node& node) { node.font = reinterpret_cast<HFONT>(wParam); });
            return 0;
        case WM_GETFONT:
            return with_node(window, [](Node& node) { return as_param(node.font); });
        case WM_NCHITTEST:
            return hit_test(window, point_of(lParam));
        case WM_SETCURSOR:
            return choose_cursor(window, wParam, lParam);
        case WM_NCLBUTTONDOWN:
            return desktop::move_or_size(window, wParam, point_of(lParam)), 0;
        case WM_CANCELMODE:
            if (capture_window() == window) set_capture_window(nullptr);
            return 0;
        case WM_MOUSEWHEEL:
        case WM_MOUSEACTIVATE:
        case WM_HELP:
            return send_message(window_parent(window), message, wParam, lParam);
        case WM_KEYDOWN:
            if (wParam == VK_F1) ask_for_help(window);
            return 0;
        case WM_SYSKEYDOWN:
            if (wParam == VK_F4) post_message(top_level_of(window), WM_SYSCOMMAND, SC_CLOSE, 0);
            return 0;
        case WM_SYSCOMMAND:
            return obey(window, wParam & kSystemCommandBits), 0;
        case WM_NCACTIVATE:
        case WM_QUERYENDSESSION:
            return 1;
    }
    return kDefaultProc(window, message, wParam, lParam);
}

}  // namespace platform
