#include "platform/desktop/input/input.h"

#include <utility>

#include "platform/desktop/host/host.h"
#include "platform/desktop/input/activation.h"
#include "platform/desktop/input/routing.h"
#include "platform/desktop/tree/node.h"

namespace platform {
namespace {

constexpr char32_t kFirstPair = 0x10000;  // the characters from here on take two units
constexpr char16_t kHighUnit = 0xD800, kLowUnit = 0xDC00;

struct Pointer {
    std::mutex lock;  // guards all below
    POINT at{};
    HCURSOR cursor = nullptr;
    int waiting = 0;
    HCURSOR on_screen = LoadCursor(IDC_ARROW);
    uint32_t made_keys = 0;  // MK_ flags of the keys and buttons that the program itself holds down
};

Pointer& pointer() {
    static Pointer& the = *new Pointer;
    return the;
}

template <class F>
void change_cursor(F change) {
    desktop::Host& host = desktop::host();
    Pointer& p = pointer();
    std::lock_guard hold(p.lock);
    change(p);
    const HCURSOR wanted = p.waiting > 0 ? LoadCursor(IDC_WAIT)
                           : p.cursor    ? p.cursor
                                         : LoadCursor(IDC_ARROW);
    if (std::exchange(p.on_screen, wanted) == wanted) return;
    IconInfo info;
    if (!GetIconInfo(wanted, &info)) info.system_cursor = IDC_ARROW;
    host.set_cursor(info);
}

// The window whose queue gets the input that the program makes for itself. It is the one that will
// last longest, because input is lost when its window goes.
HWND input_window() {
    HWND window = active_window();
    if (!window) {
        const std::vector<HWND> shown = desktop::stacked_windows();
        if (!shown.empty()) window = shown.front();
    }
    while (window_owner(window) && is_visible(window_owner(window))) window = window_owner(window);
    return window;
}

// Returns all that is held down now.
uint32_t hold_down(uint32_t flag, bool down) {
    Pointer& p = pointer();
    std::lock_guard hold(p.lock);
    p.made_keys = down ? p.made_keys | flag : p.made_keys & ~flag;
    return p.made_keys | desktop::kMadeInput;
}

void make_mouse_input(uint32_t message, uint32_t keys, int turn = 0) {
    post_input(desktop::mouse_input(input_window(), message, cursor_position(), keys, turn));
}

}  // namespace

void desktop::note_pointer(POINT on_screen) {
    std::lock_guard hold(pointer().lock);
    pointer().at = on_screen;
}

HCURSOR set_cursor(HCURSOR cursor) {
    change_cursor([&](Pointer& p) { std::swap(p.cursor, cursor); });
    return cursor;
}

void show_wait_cursor(bool waiting) {
    change_cursor([=](Pointer& p) { p.waiting = std::max(0, p.waiting + (waiting ? 1 : -1)); });
}

POINT cursor_position() {
    std::lock_guard hold(pointer().lock);
    return pointer().at;
}

void set_cursor_position(POINT on_screen) {
    const RECT screen = monitor_of(moved({0, 0, 1, 1}, on_screen)).rcMonitor;
    on_screen = {std::max(screen.left, std::min(on_screen.x, screen.right - 1)),
                 std::max(screen.top, std::min(on_screen.y, screen.bottom - 1))};
    desktop::note_pointer(on_screen);
    desktop::host().move_pointer(on_screen);
    make_mouse_input(WM_MOUSEMOVE, hold_down(0, false));
}

void translate_message(const MSG& message) {
    if (message.message != WM_KEYDOWN || !message.character) return;
    const auto type = [&](char32_t unit) {
        post_message(message.hwnd, WM_CHAR, unit, message.lParam);
    };
    if (message.character < kFirstPair) return type(message.character);
    type(kHighUnit + ((message.character - kFirstPair) >> 10));
    type(kLowUnit + (message.character & 0x3FF));
}

void make_key_input(uint32_t key, bool down) {
    const uint32_t flag = key == VK_SHIFT     ? MK_SHIFT
                          : key == VK_CONTROL ? MK_CONTROL
                          : key == VK_MENU    ? MK_ALT
                                              : 0;
    post_input(desktop::key_input(input_window(), key, down, hold_down(flag, down),
                                  desktop::character_of_key(key)));
}

void make_text_input(std::u16string_view text) {
    const HWND window = input_window();
    for (const char16_t unit : text) {
        const uint32_t key = desktop::key_of_character(unit);
        for (const bool down : {true, false}) {
            post_input(desktop::key_input(window, key, down, desktop::kMadeInput, unit));
        }
    }
}

void make_button_input(uint32_t button, bool down) {
    const uint32_t press = button == MK_LBUTTON   ? WM_LBUTTONDOWN
                           : button == MK_RBUTTON ? WM_RBUTTONDOWN
                                                  : WM_MBUTTONDOWN;
    make_mouse_input(press + !down, hold_down(button, down));
}

void make_wheel_input(int notches) {
    make_mouse_input(WM_MOUSEWHEEL, hold_down(0, false), notches * WHEEL_DELTA);
}

void block_input(bool block) { desktop::host().block_input(block); }

}  // namespace platform
