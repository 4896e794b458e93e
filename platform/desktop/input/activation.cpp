#include "platform/desktop/input/activation.h"

#include <unistd.h>

#include "platform/desktop/host/host.h"
#include "platform/desktop/input/routing.h"
#include "platform/desktop/tree/node.h"
#include "platform/windows/hooks.h"

namespace platform {
namespace {

using desktop::is_own_thread;
using desktop::Node;
using desktop::with_node;

constexpr uint32_t kFirstRegistered = 0xC000;

// The program that comes to the front sends this to the window that was there. wParam is the
// sender's thread.
constexpr char16_t kOvertakenMessage[] = u"ZN overtaken";

std::atomic<HWND> active{nullptr};

// Of the suite's windows on this PC, the one that was active last.
std::atomic<uint32_t>& last_in_front() {
    static std::atomic<uint32_t> alone;
    static void* const shared = map_memory(create_memory(u"ZN foreground", sizeof alone));
    return shared ? *static_cast<std::atomic<uint32_t>*>(shared) : alone;
}

bool can_be_active(HWND window) {
    return (window_style(window) & (WS_VISIBLE | WS_MINIMIZE | WS_CHILD)) == WS_VISIBLE &&
           !desktop::is_passive(window);
}

// Sends to windows of this thread, and only posts to others, because their threads may be waiting
// for this one.
void tell(HWND window, uint32_t message, Param wParam, Param lParam) {
    if (is_own_thread(window)) {
        send_message(window, message, wParam, lParam);
    } else if (window) {
        post_message(window, message, wParam, lParam);
    }
}

void tell_program(bool in_front, uint32_t other_thread) {
    for (const HWND window : child_windows(nullptr)) {
        if (desktop::has_node(window)) tell(window, WM_ACTIVATEAPP, in_front, other_thread);
    }
}

void tell_window(HWND window, int how, HWND other) {
    const bool minimised = window_style(window) & WS_MINIMIZE;
    tell(window, WM_NCACTIVATE, how != WA_INACTIVE, 0);
    tell(window, WM_ACTIVATE, make_param(how, minimised), as_param(other));
}

// Returns the thread of the other program that was in front, or 0.
uint32_t come_to_front(HWND window) {
    const HWND before = window_of(last_in_front().exchange(as_param(window)));
    const uint32_t thread = desktop::has_node(before) ? 0 : window_thread(before);
    if (thread) post_message(before, register_message(kOvertakenMessage), gettid(), 0);
    return thread;
}

void change_active(HWND window, int how, uint32_t other_thread) {
    const HWND before = active.exchange(window);
    if (before == window) return;
    if (const HWND holder = capture_window(); holder && top_level_of(holder) != window) {
        send_message(holder, WM_CANCELMODE, 0, 0);
    }
    tell_window(before, WA_INACTIVE, window);
    if (active != window) return;  // the window that was active has activated another
    if (!window) {
        windows::forget_keys();
        tell_program(false, other_thread);
        if (!active) set_focus_window(nullptr);
        return;
    }
    desktop::raise_window(window);
    other_thread = come_to_front(window);
    if (!before) tell_program(true, other_thread);
    // Another program may have come to the front meanwhile. Its kOvertakenMessage is then on the
    // way to this program, which will give up its active window.
    if (window_of(last_in_front()) != window) return;
    if (active == window) tell_window(window, how, before);
    if (active == window) desktop::restore_focus(window);
    if (active == window) windows::ask_hooks(WH_SHELL, HSHELL_WINDOWACTIVATED, as_param(window), 0);
}

// Gives up the active window if another program has come to the front and this one has not heard of
// it yet.
void hear_who_is_in_front() {
    const HWND last = window_of(last_in_front());
    if (active && is_window(last) && !desktop::has_node(last))
        change_active(nullptr, WA_INACTIVE, window_thread(last));
}

void take_keys(HWND window) {
    desktop::host().activate(window, !active);
    desktop::activate(window);
}

// The window that becomes active when `window` goes: its owner or, if that can't, the highest
// window that can.
HWND successor_of(HWND window) {
    if (const HWND owner = window_owner(window); can_be_active(owner))
        return desktop::window_in_charge(owner);
    for (const HWND other : desktop::stacked_windows()) {
        if (can_be_active(other) && is_own_thread(other)) return desktop::window_in_charge(other);
    }
    return nullptr;
}

}  // namespace

namespace desktop {

HWND window_in_charge(HWND window) {
    if (takes_input(window)) return window;
    for (const HWND other : stacked_windows()) {
        if (window_owner(other) == window && can_be_active(other)) return window_in_charge(other);
    }
    return window;
}

void restore_focus(HWND window) {
    if (holds_window(window, focus_window())) return;
    const HWND last = with_node(window, [](Node& node) { return node.last_focus; });
    if (is_visible(last) && takes_input(last)) {
        set_focus_window(last);
    } else {
        set_focus_window(takes_input(window) ? window : nullptr);
    }
}

void activate(HWND window, int how) { change_active(window, how, 0); }

void offer_activation(HWND window) {
    if (!can_be_active(window) || window == active) return;
    if (!active) {
        for (const HWND other : stacked_windows()) {
            if (other != window && can_be_active(other)) return;
        }
    }
    take_keys(window);
}

void pass_on_input(HWND window) {
    if (holds_window(window, capture_window())) set_capture_window(nullptr);
    if (window == active) {
        const HWND next = successor_of(window);
        next&& is_own_thread(next) ? take_keys(next) : activate(nullptr);
    } else if (holds_window(window, focus_window())) {
        const HWND parent = window_parent(window);
        set_focus_window(takes_input(parent) ? parent : nullptr);
        if (!parent && is_own_thread(active)) restore_focus(active);
    }
}

bool take_activation_message(HWND window, uint32_t message, Param wParam) {
    if (message < kFirstRegistered) return false;
    static const uint32_t to_front = register_message(kToFrontMessage);
    static const uint32_t overtaken = register_message(kOvertakenMessage);
    if (message == to_front) set_foreground_window(window);
    if (message == overtaken && !has_node(window_of(last_in_front()))) {
        // The window system may have told this program already that it is no longer in front, but
        // not which thread is. So the windows are told again.
        active ? change_active(nullptr, WA_INACTIVE, wParam) : tell_program(false, wParam);
    }
    return message == to_front || message == overtaken;
}

}  // namespace desktop

HWND active_window() {
    const HWND window = active;
    return is_window(window) ? window : nullptr;
}

HWND foreground_window() {
    if (const HWND own = active_window()) return own;
    const HWND last = window_of(last_in_front());
    return !desktop::has_node(last) && is_window(last) ? last : nullptr;
}

bool set_foreground_window(HWND window) {
    window = top_level_of(window);
    if (!is_own_thread(window)) return bring_to_front(window);
    if (window_style(window) & WS_MINIMIZE) send_message(window, WM_SYSCOMMAND, SC_RESTORE, 0);
    if (!can_be_active(window)) return false;
    hear_who_is_in_front();
    desktop::raise_window(window);
    take_keys(desktop::window_in_charge(window));
    return true;
}

HWND set_focus(HWND window) {
    if (!takes_input(window)) return nullptr;
    const HWND before = focus_window();
    const HWND top = top_level_of(window);
    if (active && top != active && can_be_active(top) && is_own_thread(top)) {
        with_node(top, [window](Node& node) { node.last_focus = window; });
        take_keys(top);
    }
    set_focus_window(window);
    return before;
}

bool end_session(bool log_off) {
    const Param kind = log_off ? ENDSESSION_LOGOFF : 0;
    std::vector<HWND> windows = child_windows(nullptr);
    std::erase_if(windows, [](HWND window) { return !desktop::has_node(window); });
    for (const HWND window : windows) {
        if (is_window(window) && !send_message(window, WM_QUERYENDSESSION, 0, kind)) return false;
    }
    for (const HWND window : windows) send_message(window, WM_ENDSESSION, 1, kind);
    return true;
}

}  // namespace platform
