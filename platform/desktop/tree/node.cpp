// Answers questions on where windows are. It reads the tree, and sends no message to the window.
#include "platform/desktop/tree/node.h"

#include <unistd.h>

namespace platform {

using desktop::corner;
using desktop::Node;
using desktop::with_node;

namespace desktop {

Tree& tree() {
    static Tree& the = *new Tree;
    return the;
}

bool is_own_thread(HWND window) { return window_thread(window) == static_cast<uint32_t>(gettid()); }

Node& root_of(Node& node) { return node.parent ? root_of(*node.parent) : node; }

POINT screen_corner(const Node& node) {
    if (!node.parent) return corner(node.rect);
    return screen_corner(*node.parent) + corner(node.parent->client) + corner(node.rect);
}

std::vector<HWND> stacked_windows() {
    std::vector<HWND> windows;
    std::lock_guard hold(tree().lock);
    for (const Node* node : tree().top_level) {
        if ((window_style(node->window) & (WS_VISIBLE | WS_MINIMIZE)) != WS_VISIBLE) continue;
        windows.insert(windows.begin(), node->window);
    }
    return windows;
}

}  // namespace desktop

HWND parent_or_owner(HWND window) {
    const HWND parent = window_parent(window);
    return parent ? parent : window_owner(window);
}

HWND top_level_of(HWND window) {
    while (const HWND parent = window_parent(window)) window = parent;
    return window;
}

bool is_visible(HWND window) {
    if (!(window_style(window) & WS_VISIBLE)) return false;
    const HWND parent = window_parent(window);
    return !parent || is_visible(parent);
}

RECT window_rect(HWND window) {
    return with_node(window, [](Node& node) {
        return moved(desktop::at_origin(node.rect), desktop::screen_corner(node));
    });
}

RECT client_rect(HWND window) {
    return with_node(window, [](Node& node) { return desktop::at_origin(node.client); });
}

POINT client_to_screen(HWND window, POINT point) {
    return point + with_node(window, [](Node& node) {
               return desktop::screen_corner(node) + corner(node.client);
           });
}

POINT screen_to_client(HWND window, POINT point) {
    return point - client_to_screen(window, POINT{});
}

RECT client_to_screen(HWND window, const RECT& rect) {
    return moved(rect, client_to_screen(window, POINT{}));
}

RECT screen_to_client(HWND window, const RECT& rect) {
    return moved(rect, screen_to_client(window, POINT{}));
}

}  // namespace platform
