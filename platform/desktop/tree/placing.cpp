// Moving, sizing, stacking, showing and hiding.
#include <algorithm>
#include <utility>

#include "platform/desktop/host/host.h"
#include "platform/desktop/input/routing.h"
#include "platform/desktop/tree/node.h"
#include "platform/drawing/colours.h"

namespace platform {
namespace {

using desktop::at_origin;
using desktop::corner;
using desktop::kEverything;
using desktop::Node;
using desktop::tree;
using desktop::with_node;

constexpr int kLargest = 32767;  // messages carry a length in 16 bits, with a sign
constexpr uint32_t kStay = SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER;

bool is_owned_by(HWND window, HWND owner) {
    while (window && window != owner) window = window_owner(window);
    return window != nullptr;
}

// A window is also topmost when its owner is. Called with the tree's lock held, as are the next
// four functions.
bool is_topmost(const Node& node) {
    const auto owner = tree().nodes.find(window_owner(node.window));
    return node.topmost || (owner != tree().nodes.end() && is_topmost(owner->second));
}

void raise_top_level(Node& node) {
    std::vector<Node*>& stack = tree().top_level;
    std::stable_partition(stack.begin(), stack.end(), [&](Node* other) { return other != &node; });
    std::stable_partition(stack.begin(), stack.end(), [&](Node* other) {
        return other == &node || !is_owned_by(other->window, node.window);
    });
    const auto layer = [](const Node* n) {
        return desktop::is_passive(n->window) ? 2 : is_topmost(*n);
    };
    std::stable_sort(stack.begin(), stack.end(),
                     [&](Node* a, Node* b) { return layer(a) < layer(b); });
}

// Returns whether the order of the window and its siblings has changed; false for a top-level
// window.
bool restack(Node& node, HWND after) {
    if (node.surface) {
        if (after == HWND_TOPMOST || after == HWND_NOTOPMOST) node.topmost = after == HWND_TOPMOST;
        if (after != HWND_BOTTOM) raise_top_level(node);
        return false;
    }
    if (!node.parent || after == node.window) return false;
    std::vector<Node*>& stack = node.parent->children;
    const std::vector<Node*> before = stack;
    std::erase(stack, &node);
    const auto above =
        std::find_if(stack.begin(), stack.end(), [&](Node* n) { return n->window == after; });
    stack.insert(after == HWND_BOTTOM ? stack.begin() : above, &node);
    return stack != before;
}

struct Change {
    bool moved, sized;  // the client area
};

Change take_place(Node& node, const WINDOWPOS& pos, const RECT& rect, const RECT& client) {
    const RECT old_rect = std::exchange(node.rect, rect);
    const RECT old_client = std::exchange(node.client, client);
    const bool restacked = !(pos.flags & SWP_NOZORDER) && restack(node, pos.hwndInsertAfter);
    const bool reshaped = at_origin(rect) != at_origin(old_rect) || client != old_client;
    const bool displaced = node.parent && (rect != old_rect || restacked);
    if (reshaped || displaced) desktop::note_layout(node);

    // A top-level window is painted whatever the caller says, because its picture may have another
    // size.
    const bool repaint = (!(pos.flags & SWP_NOREDRAW) || node.surface) && desktop::is_shown(node);
    if (repaint && displaced) {
        Area uncovered(old_rect);
        if (!restacked) uncovered.subtract(rect);
        for (const RECT& part : uncovered.rects()) {
            desktop::invalidate(*node.parent, part, RDW_ERASE | RDW_ALLCHILDREN);
        }
    }
    if (repaint && (reshaped || displaced || pos.flags & SWP_FRAMECHANGED)) {
        desktop::invalidate(node, desktop::whole_window(node), kEverything);
    }
    return {corner(rect) + corner(client) != corner(old_rect) + corner(old_client),
            at_origin(client) != at_origin(old_client)};
}

void show_or_hide(HWND window, uint32_t flags) {
    if (!(flags & (SWP_SHOWWINDOW | SWP_HIDEWINDOW))) return;
    const uint32_t visible = flags & SWP_HIDEWINDOW ? 0 : WS_VISIBLE;
    if ((change_style_bits(window, WS_VISIBLE, visible) & WS_VISIBLE) == visible) return;
    if (visible) desktop::raise_window(window);
    desktop::visibility_changed(window);
}

RECT wanted_rect(const WINDOWPOS& pos, const RECT& now) {
    const POINT at = pos.flags & SWP_NOMOVE ? corner(now) : POINT{pos.x, pos.y};
    if (pos.flags & SWP_NOSIZE) return moved(at_origin(now), at);
    return moved({0, 0, std::clamp(pos.cx, 0, kLargest), std::clamp(pos.cy, 0, kLargest)}, at);
}

RECT own_rect(HWND window) {
    return with_node(window, [](Node& node) { return node.rect; });
}

void set_minimised(HWND window, bool minimised) {
    const uint32_t bit = minimised ? WS_MINIMIZE : 0;
    if ((change_style_bits(window, WS_MINIMIZE, bit) & WS_MINIMIZE) == bit) return;
    desktop::tell_host(window);
    if (minimised) return desktop::pass_on_input(window);
    redraw_window(window, nullptr, RDW_INVALIDATE | kEverything);
}

}  // namespace

namespace desktop {

void note_layout(Node& node) {
    if (const auto& surface = root_of(node).surface) ++surface->layout;
}

void raise_window(HWND window) {
    with_node(window, [](Node& node) {
        if (node.surface) raise_top_level(node);
    });
}

void tell_host(HWND window) {
    bool was_hosted = false;
    std::shared_ptr<Picture> picture;
    const HostWindow shown = with_node(window, [&](Node& node) -> HostWindow {
        if (!node.surface) return {};
        was_hosted = std::exchange(node.hosted, is_shown(node));
        if (!node.hosted) return {};
        picture = node.surface->picture;
        return {window,           window_owner(window),
                node.rect,        window_title(window),
                picture,          is_passive(window),
                is_topmost(node), (window_style(window) & WS_MINIMIZE) != 0};
    });
    if (picture) {
        if (picture->bounds() != at_origin(shown.rect)) {
            picture->resize(width_of(shown.rect), height_of(shown.rect), pixel_of(look::kPanel));
        }
        host().show(shown);
    } else if (was_hosted) {
        host().hide(window);
    }
}

void visibility_changed(HWND window) {
    const bool shown = with_node(window, [](Node& node) {
        note_layout(node);
        if (is_shown(node)) return invalidate(node, whole_window(node), kEverything), true;
        if (node.parent) invalidate(*node.parent, node.rect, RDW_ERASE | RDW_ALLCHILDREN);
        return false;
    });
    tell_host(window);
    if (!shown) pass_on_input(window);
}

RECT measure_client(HWND window, const RECT& rect, bool resizing) {
    NCCALCSIZE_PARAMS sizes{{rect}};
    send_message(window, WM_NCCALCSIZE, resizing, as_param(&sizes));
    const RECT wanted = moved(sizes.rgrc[0], -corner(rect));
    const int left = std::clamp(wanted.left, 0, width_of(rect));
    const int top = std::clamp(wanted.top, 0, height_of(rect));
    return {left, top, std::clamp(wanted.right, left, width_of(rect)),
            std::clamp(wanted.bottom, top, height_of(rect))};
}

void send_move(HWND window) {
    const POINT at =
        with_node(window, [](Node& node) { return corner(node.rect) + corner(node.client); });
    send_message(window, WM_MOVE, 0, make_param(at.x, at.y));
}

void send_size(HWND window) {
    const RECT client = client_rect(window);
    send_message(window, WM_SIZE, 0, make_param(client.right, client.bottom));
}

MINMAXINFO size_limits(HWND window) {
    MINMAXINFO limits{{kLargest, kLargest}, {0, 0}, {kLargest, kLargest}};
    send_message(window, WM_GETMINMAXINFO, 0, as_param(&limits));
    return limits;
}

}  // namespace desktop

bool set_window_pos(HWND window, HWND after, int x, int y, int cx, int cy, uint32_t flags) {
    if (!desktop::has_node(window)) return false;
    const RECT asked = wanted_rect({window, after, x, y, cx, cy, flags}, own_rect(window));
    WINDOWPOS pos{window, after, asked.left, asked.top, width_of(asked), height_of(asked), flags};
    send_message(window, WM_WINDOWPOSCHANGING, 0, as_param(&pos));

    const RECT before = own_rect(window);
    const RECT rect = wanted_rect(pos, before);
    const bool measure = pos.flags & SWP_FRAMECHANGED || at_origin(rect) != at_origin(before);
    const RECT client = measure ? desktop::measure_client(window, rect, true)
                                : with_node(window, [](Node& node) { return node.client; });
    const Change change =
        with_node(window, [&](Node& node) { return take_place(node, pos, rect, client); });
    show_or_hide(window, pos.flags);
    desktop::tell_host(window);

    send_message(window, WM_WINDOWPOSCHANGED, 0, as_param(&pos));
    if (change.moved) desktop::send_move(window);
    if (change.sized) desktop::send_size(window);
    const bool comes_forward =
        pos.flags & SWP_SHOWWINDOW || (!(pos.flags & SWP_NOZORDER) && after != HWND_BOTTOM);
    if (comes_forward && !(pos.flags & SWP_NOACTIVATE)) desktop::offer_activation(window);
    return true;
}

bool move_window(HWND window, const RECT& rect, bool repaint) {
    return set_window_pos(window, nullptr, rect.left, rect.top, width_of(rect), height_of(rect),
                          SWP_NOZORDER | SWP_NOACTIVATE | (repaint ? 0 : SWP_NOREDRAW));
}

void set_window_positions(std::span<const WINDOWPOS> positions) {
    const desktop::HeldScreen held;
    for (const WINDOWPOS& p : positions) {
        set_window_pos(p.hwnd, p.hwndInsertAfter, p.x, p.y, p.cx, p.cy, p.flags);
    }
}

bool show_window(HWND window, int command) {
    const bool was_visible = window_style(window) & WS_VISIBLE;
    const bool show = command != SW_HIDE;
    if (command == SW_MINIMIZE || command == SW_RESTORE || command == SW_SHOWNORMAL) {
        set_minimised(window, command == SW_MINIMIZE);
    }
    if (show != was_visible) {
        send_message(window, WM_SHOWWINDOW, show, 0);
        set_window_pos(window, nullptr, 0, 0, 0, 0,
                       kStay | SWP_NOACTIVATE | (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    }
    if (command == SW_SHOW || command == SW_SHOWNORMAL || command == SW_RESTORE) {
        desktop::offer_activation(window);
    }
    return was_visible;
}

void center_window(HWND window, HWND other) {
    const HWND parent = window_parent(window);
    const HWND owner = window_owner(window);
    if (!other && (window_style(owner) & (WS_VISIBLE | WS_MINIMIZE)) == WS_VISIBLE) other = owner;
    const HWND near = other ? other : owner ? owner : window;
    const RECT room = parent ? client_to_screen(parent, client_rect(parent))
                      : window_style(near) & WS_VISIBLE ? monitor_of(near).rcWork
                                                        : work_area();
    const RECT around = other ? window_rect(other) : room;
    const RECT own = window_rect(window);
    const auto middle = [](int from, int to, int size, int least, int most) {
        return std::max(least, std::min((from + to - size) / 2, most - size));
    };
    const POINT at = screen_to_client(
        parent, POINT{middle(around.left, around.right, width_of(own), room.left, room.right),
                      middle(around.top, around.bottom, height_of(own), room.top, room.bottom)});
    set_window_pos(window, nullptr, at.x, at.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

}  // namespace platform
