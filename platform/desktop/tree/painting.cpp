// Notes which parts of windows are invalid, and has them painted.
//
// A window's children become invalid when the window has painted itself, not when it becomes
// invalid. So a child that was painted early is painted again after its parent has drawn over it.
#include <algorithm>
#include <utility>

#include "platform/desktop/tree/node.h"

namespace platform {
namespace {

using desktop::Invalid;
using desktop::Node;
using desktop::with_node;

// More pieces cost more in clipping than they save in painting.
constexpr size_t kMostPieces = 16;

void add_invalid(Node& node, const RECT& rect, uint32_t flags) {
    const RECT inside = intersection(rect, desktop::at_origin(node.client));
    Invalid& invalid = node.invalid;
    if (flags & RDW_FRAME && intersection(rect, desktop::whole_window(node)) != inside)
        invalid.frame = true;
    if (is_empty(inside)) return;
    invalid.client.add(inside);
    if (invalid.client.rects().size() > kMostPieces) invalid.client = invalid.client.bounds();
    invalid.erase |= (flags & RDW_ERASE) != 0;
    invalid.all_children |= (flags & RDW_ALLCHILDREN) != 0;
}

bool wants_paint(const Node& node) {
    const auto child_wants = [](const Node* child) { return wants_paint(*child); };
    return node.redraw &&
           (node.invalid.any() ||
            std::any_of(node.children.begin(), node.children.end(), child_wants)) &&
           desktop::is_shown(node);
}

void pass_to_children(Node& node, const Invalid& painted) {
    if (!painted.all_children && window_style(node.window) & WS_CLIPCHILDREN) return;
    const uint32_t flags = RDW_ERASE | RDW_FRAME | (painted.all_children ? RDW_ALLCHILDREN : 0);
    for (Node* child : node.children) {
        if (!painted.client.touches(child->rect) || !desktop::is_shown(*child)) continue;
        const POINT origin = desktop::corner(child->rect) + desktop::corner(child->client);
        for (const RECT& part : painted.client.rects())
            add_invalid(*child, moved(part, -origin), flags);
    }
}

void paint_itself(HWND window) {
    const Invalid invalid =
        with_node(window, [](Node& node) { return std::exchange(node.invalid, {}); });
    if (invalid.frame) send_message(window, WM_NCPAINT, 1, 0);
    if (invalid.client.empty()) return;
    if (invalid.erase) {
        const HDC dc = desktop::make_paint_dc(window, invalid.client);
        send_message(window, WM_ERASEBKGND, as_param(dc), 0);
        release_dc(dc);
    }
    with_node(window, [&](Node& node) { node.painting.add(invalid.client); });
    send_message(window, WM_PAINT, 0, 0);
    with_node(window, [&](Node& node) {
        node.painting.clear();
        pass_to_children(node, invalid);
    });
}

void paint(HWND window) {
    paint_itself(window);
    const std::vector<HWND> children = with_node(window, [](Node& node) {
        std::vector<HWND> wanting;
        for (const Node* child : node.children) {
            if (wants_paint(*child)) wanting.push_back(child->window);
        }
        return wanting;
    });
    for (const HWND child : children) paint(child);
}

bool can_paint(const Node& node) {
    return node.redraw && (window_style(node.window) & (WS_VISIBLE | WS_MINIMIZE)) == WS_VISIBLE &&
           (!node.parent || can_paint(*node.parent));
}

}  // namespace

void desktop::invalidate(Node& node, const RECT& rect, uint32_t flags) {
    if (!is_visible(node.window)) return;  // showing it makes all of it invalid
    add_invalid(node, rect, flags);
    if (node.invalid.any()) mark_for_paint(root_of(node).window, true);
}

HDC begin_paint(HWND window, RECT* invalid) {
    const Area part = with_node(window, [](Node& node) {
        return std::exchange(node.painting.empty() ? node.invalid.client : node.painting, {});
    });
    if (invalid) *invalid = part.bounds();
    return desktop::make_paint_dc(window, part);
}

void invalidate_rect(HWND window, const RECT* rect, bool erase) {
    redraw_window(window, rect, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}

void update_window(HWND window) {
    if (!with_node(window, [](Node& node) { return wants_paint(node) && can_paint(node); })) return;
    const desktop::HeldScreen held;
    paint(window);
}

void redraw_window(HWND window, const RECT* rect, uint32_t flags) {
    if (flags & RDW_INVALIDATE) {
        with_node(window, [&](Node& node) {
            desktop::invalidate(node, rect ? *rect : desktop::whole_window(node), flags);
        });
    }
    if (flags & RDW_UPDATENOW) update_window(window);
}

void scroll_window(HWND window, int dx, int dy, const RECT* rect, bool children) {
    if (dx == 0 && dy == 0) return;
    const std::vector<HWND> movers = with_node(window, [&](Node& node) {
        std::vector<HWND> moved_children;
        for (Node* child : node.children) {
            if (!children || (rect && is_empty(intersection(child->rect, *rect)))) continue;
            child->rect = moved(child->rect, {dx, dy});
            moved_children.push_back(child->window);
        }
        if (!moved_children.empty()) desktop::note_layout(node);
        desktop::invalidate(node, rect && !children ? *rect : desktop::at_origin(node.client),
                            RDW_ERASE | RDW_ALLCHILDREN);
        return moved_children;
    });
    for (const HWND child : movers) desktop::send_move(child);
}

}  // namespace platform
