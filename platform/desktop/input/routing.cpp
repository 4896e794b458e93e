// Input waits in the queue of a top-level window. Only when its turn comes, it is turned into a
// message for a certain window, because earlier input may change which window and message that is.
#include "platform/desktop/input/routing.h"

#include <stdlib.h>

#include <utility>

#include "platform/desktop/host/host.h"
#include "platform/desktop/input/activation.h"
#include "platform/desktop/input/input.h"
#include "platform/desktop/input/last_press.h"
#include "platform/desktop/tree/node.h"
#include "platform/windows/hooks.h"

namespace platform {
namespace {

using desktop::Node;

constexpr int kDoubleClickReach = 4;  // pixels
constexpr uint32_t kButtons = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON;
constexpr uint32_t kToDoubleClick = WM_LBUTTONDBLCLK - WM_LBUTTONDOWN;
constexpr uint32_t kToClient = WM_MOUSEMOVE - WM_NCMOUSEMOVE;

struct Hit {
    HWND window = nullptr;
    int code = HTNOWHERE;
    bool disabled = false;
};

struct Mouse {
    HWND hovered = nullptr;
    MSG last_press{};
    // The buttons that are held by input of the program's own making. The window system doesn't
    // know of them.
    uint32_t made_buttons = 0;
};
thread_local Mouse mouse;
thread_local bool key_was_last = false;

// The windows at a point of the parent's client area, in the order in which hit_test asks them.
void collect(const Node& node, POINT at, std::vector<HWND>& found) {
    if (!contains(node.rect, at) || window_ex_style(node.window) & WS_EX_TRANSPARENT) return;
    const uint32_t style = window_style(node.window);
    if (!(style & WS_VISIBLE) || (node.parent && style & WS_DISABLED)) return;
    const POINT inside = at - desktop::corner(node.rect);
    if (contains(node.client, inside) && !(style & WS_DISABLED)) {
        for (auto child = node.children.rbegin(); child != node.children.rend(); ++child) {
            collect(**child, inside - desktop::corner(node.client), found);
        }
    }
    found.push_back(node.window);
}

Hit hit_test(POINT at) {
    std::vector<HWND> found;
    for (const HWND top : desktop::stacked_windows()) {
        desktop::with_node(top, [&](Node& node) { collect(node, at, found); });
    }
    for (const HWND window : found) {
        if (!takes_input(window)) return {window, HTNOWHERE, true};
        const int code = send_message(window, WM_NCHITTEST, 0, make_param(at.x, at.y));
        if (code != HTTRANSPARENT) return {window, code};
    }
    return {};
}

bool is_button_press(const MSG& m) {
    return m.message == WM_LBUTTONDOWN || m.message == WM_RBUTTONDOWN ||
           m.message == WM_MBUTTONDOWN;
}

bool completes_double_click(const MSG& press, const Hit& hit) {
    const MSG first = std::exchange(mouse.last_press, press);
    if (first.hwnd != press.hwnd || first.message != press.message ||
        press.time - first.time > kDoubleClickMs ||
        abs(press.pt.x - first.pt.x) > kDoubleClickReach ||
        abs(press.pt.y - first.pt.y) > kDoubleClickReach) {
        return false;
    }
    mouse.last_press = {};
    return hit.code != HTCLIENT || class_style(hit.window) & CS_DBLCLKS;
}

void activate_by_click(const MSG& press, const Hit& hit) {
    const HWND top = top_level_of(hit.window);
    if (top == active_window() || desktop::is_passive(top) || !contains(window_rect(top), press.pt))
        return;
    const Param where = make_param(hit.code, press.message);
    if (send_message(hit.window, WM_MOUSEACTIVATE, as_param(top), where) == MA_NOACTIVATE) return;
    desktop::host().activate(top, false);
    desktop::activate(top, WA_CLICKACTIVE);
}

bool hooks_claim(int kind, const MSG& message, const Hit& hit) {
    const MOUSEHOOKSTRUCT event{message.pt, hit.window, static_cast<uint32_t>(hit.code)};
    return windows::ask_hooks(kind, HC_ACTION, message.message, as_param(&event));
}

void shape(MSG& message, const Hit& hit) {
    const uint32_t keys = message.keys & (kButtons | MK_SHIFT | MK_CONTROL);
    message.hwnd = hit.window;
    message.lParam = make_param(message.pt.x, message.pt.y);
    if (message.message == WM_MOUSEWHEEL) {
        message.wParam = make_param(keys, message.wParam);
        return;
    }
    if (is_button_press(message) && completes_double_click(message, hit))
        message.message += kToDoubleClick;
    if (hit.code == HTCLIENT) {
        const POINT at = screen_to_client(hit.window, message.pt);
        message.wParam = keys;
        message.lParam = make_param(at.x, at.y);
    } else {
        message.message -= kToClient;
        message.wParam = hit.code;
    }
}

bool route_mouse(MSG& message) {
    if (message.keys & desktop::kMadeInput) {
        mouse.made_buttons = message.keys & kButtons;
    } else {
        if (is_button_press(message)) mouse.made_buttons = 0;
        message.keys |= mouse.made_buttons;
        desktop::note_pointer(message.pt);
    }
    if (hooks_claim(WH_MOUSE_LL, message, {})) return false;
    const HWND holder = capture_window();
    const Hit hit = holder ? Hit{holder, HTCLIENT} : hit_test(message.pt);
    if (mouse.hovered != hit.window)
        send_message(std::exchange(mouse.hovered, hit.window), WM_MOUSELEAVE, 0, 0);
    if (!hit.window) return false;
    if (hit.disabled) {
        set_cursor(LoadCursor(IDC_ARROW));
        if (is_button_press(message)) set_foreground_window(hit.window);
        return false;
    }
    if (is_button_press(message)) activate_by_click(message, hit);
    if (!holder) {
        send_message(hit.window, WM_SETCURSOR, as_param(hit.window),
                     make_param(hit.code, message.message));
    }
    if (hit.code == HTNOWHERE) return false;
    shape(message, hit);
    return !hooks_claim(WH_MOUSE, message, hit);
}

bool route_key(MSG& message) {
    // A key can arrive before the host's message that the window was activated.
    if (!active_window() && is_press(message))
        desktop::activate(desktop::window_in_charge(message.hwnd));
    const HWND focus = focus_window();
    message.hwnd = focus ? focus : active_window();
    message.pt = cursor_position();
    return message.hwnd && takes_input(message.hwnd);
}

void follow_host(const MSG& event) {
    const HWND window = event.hwnd;
    const bool minimised = window_style(window) & WS_MINIMIZE;
    switch (event.message) {
        case desktop::kHostActivated:
            if (!is_visible(window) || minimised) return;
            if (!takes_input(window)) return void(set_foreground_window(window));
            return desktop::activate(window);
        case desktop::kHostLeft:
            return desktop::activate(nullptr);
        case desktop::kHostPlaced: {
            const POINT size = point_of(event.lParam);
            return void(move_window(window, moved({0, 0, size.x, size.y}, point_of(event.wParam))));
        }
        case desktop::kHostMinimised:
            if (!minimised) send_message(window, WM_SYSCOMMAND, SC_MINIMIZE, 0);
            return;
        case desktop::kHostRestored:
            if (minimised) send_message(window, WM_SYSCOMMAND, SC_RESTORE, 0);
            // A window that has ignored SC_RESTORE is restored here, because the window system
            // shows it already.
            if (window_style(window) & WS_MINIMIZE) show_window(window, SW_RESTORE);
            return;
        case desktop::kHostClose:
            if (takes_input(window)) post_message(window, WM_SYSCOMMAND, SC_CLOSE, 0);
            return;
        case desktop::kHostEndSession:
            return desktop::host().answer_session_end(end_session(true));
        case desktop::kHostComposed: {
            const std::unique_ptr<std::u16string> text(
                reinterpret_cast<std::u16string*>(event.lParam));
            send_message(focus_window(), desktop::WM_IME_COMPOSITION, 0, event.lParam);
            return;
        }
    }
}

}  // namespace

bool desktop::route_input(MSG& message) {
    if (!has_node(message.hwnd)) return true;
    if (message.message == WM_PAINT) {
        mark_for_paint(message.hwnd, false);
        update_window(message.hwnd);
        return false;
    }
    if (is_press(message) || is_button_press(message)) key_was_last = is_press(message);
    if (is_press(message) || is_release(message)) return route_key(message);
    if (message.message >= WM_MOUSEMOVE && message.message <= WM_MOUSEWHEEL)
        return route_mouse(message);
    if (message.message < kHostActivated || message.message > kHostComposed) return true;
    follow_host(message);
    return false;
}

bool keys_lead() { return key_was_last; }

void desktop::forget_last_click() { mouse.last_press = {}; }

HWND window_from_point(POINT point) {
    const Hit hit = hit_test(point);
    return hit.disabled ? nullptr : hit.window;
}

}  // namespace platform
