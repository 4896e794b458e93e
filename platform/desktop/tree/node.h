// Inside of the desktop: what it keeps for each window in addition to the record in the window core
// (platform/windows/), and the one lock over that.
//
// The lock is held for a few lines at a time, never while a procedure runs or a context draws; the
// core's lock is taken inside it. So code that sends messages keeps window handles, not nodes.
#pragma once

#include <atomic>
#include <mutex>
#include <unordered_map>

#include "platform/desktop/tree/painting.h"
#include "platform/drawing/area.h"
#include "platform/drawing/picture.h"

namespace platform::desktop {

// The picture of a top-level window. Contexts keep it, also beyond the window's end.
struct Surface {
    HWND window = nullptr;
    uint32_t thread = 0;
    const std::shared_ptr<Picture> picture = std::make_shared<Picture>(0, 0);
    // Counts how often windows in the picture were moved, resized, restacked, shown or hidden.
    std::atomic<uint32_t> layout{0};
};

// What is to be painted in a window.
struct Invalid {
    Area client;  // in client coordinates
    bool erase = false;
    bool frame = false;
    bool all_children = false;

    bool any() const { return frame || !client.empty(); }
};

struct Node {
    HWND window = nullptr;
    WindowProc procedure{};
    HBRUSH brush = nullptr;
    HCURSOR cursor = nullptr;
    HFONT font = nullptr;

    Node* parent = nullptr;
    std::vector<Node*> children;  // the lowest first
    RECT rect{};                  // in the parent's client area, or on the screen
    RECT client{};                // from the window's own corner

    bool redraw = true;
    Invalid invalid;
    Area painting;  // what the running WM_PAINT is to paint

    // Of a top-level window.
    std::shared_ptr<Surface> surface;
    bool topmost = false;
    bool hosted = false;
    HWND last_focus = nullptr;
};

struct Tree {
    std::mutex lock;
    std::unordered_map<HWND, Node> nodes;
    std::vector<Node*> top_level;  // the lowest first
};

// Never destroyed: threads may still draw while the program ends.
Tree& tree();

// Calls `f` with the node of a window, under the lock, and returns its answer. Without a node,
// returns an empty value of the same type.
template <class F>
auto with_node(HWND window, F f) {
    Tree& t = tree();
    std::lock_guard hold(t.lock);
    const auto found = t.nodes.find(window);
    using Answer = decltype(f(found->second));
    return found == t.nodes.end() ? Answer() : f(found->second);
}

inline bool has_node(HWND window) {
    return with_node(window, [](Node&) { return true; });
}

bool is_own_thread(HWND window);

constexpr POINT corner(const RECT& rect) { return {rect.left, rect.top}; }
constexpr RECT at_origin(const RECT& rect) { return moved(rect, -corner(rect)); }

// The functions from here to whole_window are called with the lock held.
Node& root_of(Node& node);
void note_layout(Node& node);  // counts a change in Surface::layout
POINT screen_corner(const Node& node);
inline bool is_shown(const Node& node) { return window_style(node.window) & WS_VISIBLE; }
// `rect` is in client coordinates. Marks the top-level window for painting.
void invalidate(Node& node, const RECT& rect, uint32_t flags);
constexpr uint32_t kEverything = RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN;
inline RECT whole_window(const Node& node) {
    return moved(at_origin(node.rect), -corner(node.client));
}

// The top-level windows that are on the screen, the highest first.
std::vector<HWND> stacked_windows();

// True for windows that are never active, such as menus, tips and the screen keyboard.
inline bool is_passive(HWND window) {
    return window_ex_style(window) & (WS_EX_NOACTIVATE | WS_EX_TRANSPARENT);
}

// Puts a top-level window above the others of its layer (normal, topmost or passive), and those
// that it owns above it.
void raise_window(HWND window);

// Has the host show a top-level window as it is now, or hide it.
void tell_host(HWND window);

// Does all that has to follow when WS_VISIBLE has changed.
void visibility_changed(HWND window);

// Sends WM_NCCALCSIZE for a window of this size, and returns its client area from its own corner.
RECT measure_client(HWND window, const RECT& rect, bool resizing);
void send_move(HWND window);
void send_size(HWND window);
MINMAXINFO size_limits(HWND window);

// A context on these parts of the client area.
HDC make_paint_dc(HWND window, const Area& part);

// While a HeldScreen exists, what its thread draws waits in the pictures, so that the screen never
// shows a window half painted.
class HeldScreen {
 public:
    HeldScreen();
    ~HeldScreen();
    HeldScreen(const HeldScreen&) = delete;
    HeldScreen& operator=(const HeldScreen&) = delete;
};

// What the program's windows show in the rectangle, after painting what is invalid. Black where
// there is no window.
std::shared_ptr<Picture> screen_picture(const RECT& rect);

}  // namespace platform::desktop
