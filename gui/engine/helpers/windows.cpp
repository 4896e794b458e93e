#include "gui/engine/helpers/windows.h"

#include "gui/res/node.h"

namespace zn {
namespace {

bool has_bits(uint32_t word, uint32_t bits, bool all) {
    return all ? (word & bits) == bits : (word & bits) != 0;
}

POINT corner_on_screen(HWND window) { return CRect(window_rect(window)).TopLeft(); }

// Where the client area begins, from the window's corner.
POINT client_corner(HWND window) {
    return client_to_screen(window, POINT{}) - corner_on_screen(window);
}

}  // namespace

Param SendMsg(HWND window, uint32_t message, Param wParam, Param lParam) {
    return send_message(window, message, wParam, lParam);
}

int PostMsg(HWND window, uint32_t message, Param wParam, Param lParam) {
    return window && post_message(window, message, wParam, lParam);
}

int IsStyle(HWND window, uint32_t bits, int all) {
    return has_bits(window_style(window), bits, all);
}

int IsExStyle(HWND window, uint32_t bits, int all) {
    return has_bits(window_ex_style(window), bits, all);
}

int IsFocus(HWND window) { return window && focus_window() == window; }

int IsClassName(HWND window, const char16_t* name) {
    return name && res::same_word(window_class(window).c_str(), name);
}

int GetNonClientRect(HWND window, RECT* whole, RECT* client) {
    if (!is_window(window)) return 0;
    if (whole) *whole = moved(window_rect(window), -corner_on_screen(window));
    if (client) *client = ClientToNonClient(window, client_rect(window));
    return 1;
}

POINT NonClientToScreen(HWND window, POINT point) { return point + corner_on_screen(window); }
POINT ScreenToNonClient(HWND window, POINT point) { return point - corner_on_screen(window); }
POINT ClientToNonClient(HWND window, POINT point) { return point + client_corner(window); }
RECT ClientToNonClient(HWND window, const RECT& rect) { return moved(rect, client_corner(window)); }
RECT NonClientToClient(HWND window, const RECT& rect) {
    return moved(rect, -client_corner(window));
}

void RecalcNc(HWND window) {
    set_window_pos(window, nullptr, 0, 0, 0, 0,
                   SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void Redraw(HWND window, int erase, int now) { RedrawRect(window, nullptr, erase, now); }

void RedrawRect(HWND window, const RECT* rect, int erase, int now) {
    if (!window) return;
    invalidate_rect(window, rect, erase);
    if (now) update_window(window);
}

// Repaints each strip around the client area by itself, because one rectangle around them all would
// have the client area repainted, too.
void RedrawNc(HWND window, int now) {
    RECT whole, client;
    if (!GetNonClientRect(window, &whole, &client)) return;
    Area strips(whole);
    strips.subtract(client);
    for (const RECT& strip : strips.rects()) RedrawNcRect(window, &strip, 0);
    if (now) update_window(window);
}

void RedrawNcRect(HWND window, const RECT* rect, int now) {
    if (!window || !rect) return RedrawNc(window, now);
    const RECT from_client = NonClientToClient(window, *rect);
    redraw_window(window, &from_client, RDW_FRAME | RDW_INVALIDATE | (now ? RDW_UPDATENOW : 0));
}

int RegWndClass(const char16_t* name, HBRUSH brush, HCURSOR cursor, uint32_t style) {
    return name && register_window_class(name, style, brush, cursor);
}

int RegWndClass(const char16_t* name, uint32_t style) {
    return RegWndClass(name, GetSysColorBrush(COLOR_BTNFACE), LoadCursor(IDC_ARROW), style);
}

void SetRealForegroundWindow(HWND window) {
    if (foreground_window() != window) set_foreground_window(window);
}

}  // namespace zn
