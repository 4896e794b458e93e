// What windows tell about themselves, and what can be changed about them.
#include "platform/windows/window.h"

#include <algorithm>
#include <utility>

#include "platform/windows/hooks.h"
#include "platform/windows/programs/far_messages.h"

namespace platform {
namespace {

using windows::ask;
using windows::on_window_thread;
using windows::Queue;
using windows::state;
using windows::Window;
using WindowPtr = std::shared_ptr<Window>;

Param take_title(HWND window, const char16_t* title) {
    const bool others_see_it = ask(window, [=](Window& found) {
        const bool changed = std::exchange(found.title, title) != title;
        const std::vector<HWND>& top_level = state().top_level;
        return changed && std::find(top_level.begin(), top_level.end(), window) != top_level.end();
    });
    if (others_see_it)
        windows::put_up(window, {window_thread(window), window_class(window), title});
    return 1;
}

Param answer_by_default(void*, HWND window, uint32_t message, Param, Param lParam) {
    if (message == WM_CLOSE) destroy_window(window);
    if (message == WM_PAINT) mark_for_paint(window, false);
    if (message == WM_SETTEXT) {
        return take_title(window, lParam ? reinterpret_cast<const char16_t*>(lParam) : u"");
    }
    return 0;
}

HWND exchange(HWND& place, HWND window) {
    std::lock_guard hold(state().lock);
    return std::exchange(place, window);
}

Param number(HWND window) { return reinterpret_cast<Param>(window); }

// On the thread of the queue.
HWND move_focus(Queue& queue, HWND window) {
    const Param loses = number(focus_window());
    if (windows::ask_hooks(WH_CBT, HCBT_SETFOCUS, number(window), loses)) return nullptr;
    const HWND before = exchange(queue.focus, window);
    if (before == window) return before;
    send_message(before, WM_KILLFOCUS, number(window), 0);
    // The window that lost the focus may have given it to another one.
    if (focus_window() == window) send_message(window, WM_SETFOCUS, number(before), 0);
    return before;
}

HWND move_capture(Queue& queue, HWND window) {
    const HWND before = exchange(queue.capture, window);
    if (before != window) send_message(before, WM_CAPTURECHANGED, 0, number(window));
    return before;
}

// Ends what the mouse is doing in the window and in the windows inside it.
void cancel_modes(HWND window) {
    const HWND holder = capture_window();
    if (holder != window && holds_window(window, holder)) send_message(holder, WM_CANCELMODE, 0, 0);
    send_message(window, WM_CANCELMODE, 0, 0);
    if (holds_window(window, capture_window())) set_capture_window(nullptr);
}

void change_style(HWND window, Param which, uint32_t Window::* word, uint32_t style) {
    on_window_thread(window, [=](const WindowPtr& found) {
        STYLESTRUCT change{(*found).*word, style};
        send_message(window, WM_STYLECHANGING, which, reinterpret_cast<Param>(&change));
        ask(window, [&](Window& w) { return w.*word = change.styleNew; });
        return send_message(window, WM_STYLECHANGED, which, reinterpret_cast<Param>(&change));
    });
}

}  // namespace

const WindowProc kDefaultProc = {answer_by_default, nullptr};

HWND find_window(const char16_t* class_name, const char16_t* title) {
    for (const HWND window : child_windows(nullptr)) {
        if ((!class_name || window_class(window) == class_name) &&
            (!title || window_title(window) == title)) {
            return window;
        }
    }
    for (const HWND window : windows::named_windows()) {
        if (!windows::is_far(window)) continue;
        const auto plate = windows::read_nameplate(window);
        if (plate && (!class_name || plate->class_name == class_name) &&
            (!title || plate->title == title)) {
            return window;
        }
    }
    return nullptr;
}

std::vector<HWND> find_far_windows(const std::u16string& class_name) {
    std::vector<HWND> found;
    for (const HWND window : windows::named_windows()) {
        if (!windows::is_far(window)) continue;
        const auto plate = windows::read_nameplate(window);
        if (plate && plate->class_name == class_name) found.push_back(window);
    }
    return found;
}

bool is_window(HWND window) { return window_thread(window) != 0; }

uint32_t window_thread(HWND window) {
    if (windows::is_far(window)) {
        const auto plate = windows::read_nameplate(window);
        return plate ? plate->thread : 0;
    }
    return ask(window, [](Window& w) { return w.queue->thread; });
}

std::u16string window_class(HWND window) {
    return ask(window, [](Window& w) { return w.class_name; });
}

uint32_t class_style(HWND window) {
    return ask(window, [](Window& w) { return w.class_style; });
}

std::u16string window_title(HWND window) {
    return ask(window, [](Window& w) { return w.title; });
}

bool set_window_title(HWND window, const std::u16string& title) {
    return windows::find(window) &&
           send_message(window, WM_SETTEXT, 0, reinterpret_cast<Param>(title.c_str()));
}

uint32_t window_style(HWND window) {
    return ask(window, [](Window& w) { return w.style; });
}

uint32_t window_ex_style(HWND window) {
    return ask(window, [](Window& w) { return w.ex_style; });
}

void set_window_style(HWND window, uint32_t style) {
    change_style(window, GWL_STYLE, &Window::style, style);
}

void set_window_ex_style(HWND window, uint32_t style) {
    change_style(window, GWL_EXSTYLE, &Window::ex_style, style);
}

uint32_t change_style_bits(HWND window, uint32_t clear, uint32_t set) {
    return ask(window, [=](Window& w) { return std::exchange(w.style, (w.style & ~clear) | set); });
}

uint32_t window_id(HWND window) {
    return ask(window, [](Window& w) { return w.id; });
}

void set_window_id(HWND window, uint32_t id) {
    ask(window, [id](Window& w) { return w.id = id; });
}

HWND window_parent(HWND window) {
    return ask(window, [](Window& w) { return w.parent; });
}

HWND window_owner(HWND window) {
    return ask(window, [](Window& w) { return w.owner; });
}

bool holds_window(HWND window, HWND inner) {
    while (inner && inner != window) inner = window_parent(inner);
    return inner != nullptr;
}

std::vector<HWND> child_windows(HWND window) {
    if (window) return ask(window, [](Window& w) { return w.children; });
    std::lock_guard hold(state().lock);
    return state().top_level;
}

HWND child_by_id(HWND window, uint32_t id) {
    for (const HWND child : child_windows(window)) {
        if (window_id(child) == id) return child;
    }
    return nullptr;
}

WindowProc set_window_proc(HWND window, WindowProc procedure) {
    return ask(window, [&](Window& w) { return std::exchange(w.procedure, procedure); });
}

Param window_data(HWND window) {
    return ask(window, [](Window& w) { return w.data; });
}

void set_window_data(HWND window, Param data) {
    ask(window, [data](Window& w) { return w.data = data; });
}

Param window_property(HWND window, const std::u16string& name) {
    return ask(window, [&](Window& w) {
        const auto found = w.properties.find(name);
        return found == w.properties.end() ? 0 : found->second;
    });
}

void set_window_property(HWND window, const std::u16string& name, Param value) {
    ask(window, [&](Window& w) {
        if (!value) return w.properties.erase(name) > 0;
        w.properties[name] = value;
        return true;
    });
}

HWND focus_window() {
    const Queue& queue = *windows::own_queue();
    std::lock_guard hold(state().lock);
    return queue.focus;
}

HWND set_focus_window(HWND window) {
    if (!window) return move_focus(*windows::own_queue(), nullptr);
    return reinterpret_cast<HWND>(on_window_thread(window, [](const WindowPtr& found) {
        if (!takes_input(found->number)) return Param{0};
        return number(move_focus(*found->queue, found->number));
    }));
}

HWND capture_window() {
    const Queue& queue = *windows::own_queue();
    std::lock_guard hold(state().lock);
    return queue.capture;
}

HWND set_capture_window(HWND window) {
    if (!window) return move_capture(*windows::own_queue(), nullptr);
    return reinterpret_cast<HWND>(on_window_thread(window, [](const WindowPtr& found) {
        return number(move_capture(*found->queue, found->number));
    }));
}

bool enable_window(HWND window, bool enable) {
    return on_window_thread(window, [=](const WindowPtr&) {
        const bool was_disabled = window_style(window) & WS_DISABLED;
        if (enable != was_disabled) return Param{was_disabled};
        if (!enable) cancel_modes(window);
        change_style_bits(window, WS_DISABLED, enable ? 0 : WS_DISABLED);
        if (!enable && holds_window(window, focus_window())) set_focus_window(nullptr);
        send_message(window, WM_ENABLE, enable, 0);
        return Param{was_disabled};
    });
}

bool takes_input(HWND window) {
    for (; window; window = window_parent(window)) {
        if (window_style(window) & WS_DISABLED) return false;
    }
    return true;
}

}  // namespace platform
