// How windows enter the tree and leave it. The desktop's own procedure stands before the window's,
// so that the tree stays right whatever messages the window's procedure handles.
#include <unistd.h>

#include <map>
#include <utility>

#include "platform/desktop/driver/requests.h"
#include "platform/desktop/host/host.h"
#include "platform/desktop/input/activation.h"
#include "platform/desktop/input/routing.h"
#include "platform/desktop/tree/node.h"
#include "platform/drawing/screen_dc.h"

namespace platform {
namespace {

using desktop::Node;
using desktop::Tree;
using desktop::tree;
using desktop::with_node;

struct ClassLook {
    HBRUSH brush;
    HCURSOR cursor;
};

// Guarded by the tree's lock.
std::map<std::u16string, ClassLook>& classes() {
    static auto& all = *new std::map<std::u16string, ClassLook>;
    return all;
}

void remove_node(HWND window) {
    const bool hosted = with_node(window, [window](Node& node) {
        // The children's nodes are usually gone by now. There are two exceptions: a child's handler
        // has destroyed this parent while the child was being destroyed, or the thread is ending
        // and its nodes are removed in any order.
        for (Node* child : node.children) child->parent = nullptr;
        std::erase(node.parent ? node.parent->children : tree().top_level, &node);
        const bool was_hosted = node.hosted;
        tree().nodes.erase(window);
        return was_hosted;
    });
    if (hosted) desktop::host().hide(window);
}

// Removes the nodes of a thread's windows when the thread ends, because no message tells of their
// end.
struct ThreadEnd {
    ~ThreadEnd() {
        std::vector<HWND> gone;
        {
            std::lock_guard hold(tree().lock);
            for (const auto& [window, node] : tree().nodes) {
                if (!is_window(window) || desktop::is_own_thread(window)) gone.push_back(window);
            }
        }
        for (const HWND window : gone) remove_node(window);
    }
};

void before_procedure(HWND window, uint32_t message, Param wParam, Param lParam) {
    if (message == WM_DESTROY && is_visible(window)) show_window(window, SW_HIDE);
    if (message == WM_ENABLE && wParam && window == active_window()) desktop::restore_focus(window);
    if (message == WM_SETFOCUS) {
        with_node(window, [window](Node& node) { desktop::root_of(node).last_focus = window; });
    }
    if (message == WM_STYLECHANGED && wParam == GWL_STYLE) {
        const auto& change = record_of<STYLESTRUCT>(lParam);
        if ((change.styleOld ^ change.styleNew) & WS_VISIBLE) desktop::visibility_changed(window);
    }
}

Param desktop_proc(void*, HWND window, uint32_t message, Param wParam, Param lParam) {
    if (desktop::take_activation_message(window, message, wParam)) return 0;
    before_procedure(window, message, wParam, lParam);
    const WindowProc own = with_node(window, [](Node& node) { return node.procedure; });
    const Param answer = own.function ? own(window, message, wParam, lParam) : 0;
    if (message == WM_SETTEXT) desktop::tell_host(window);
    if (message == WM_NCDESTROY) remove_node(window);
    return answer;
}

struct Opening {
    const CREATESTRUCT& how;
    WindowProc procedure;
};

bool add_node(HWND window, const Opening& opening) {
    const CREATESTRUCT& how = opening.how;
    Tree& t = tree();
    std::lock_guard hold(t.lock);
    const auto parent = t.nodes.find(how.parent);
    const bool is_child = how.style & WS_CHILD;
    if (is_child && parent == t.nodes.end()) return false;
    Node* const above = is_child ? &parent->second : nullptr;

    Node& node = t.nodes[window];
    node.window = window;
    node.procedure = opening.procedure;
    if (const auto look = classes().find(how.class_name); look != classes().end()) {
        node.brush = look->second.brush;
        node.cursor = look->second.cursor;
    }
    node.rect = {how.rect.left, how.rect.top, std::max(how.rect.left, how.rect.right),
                 std::max(how.rect.top, how.rect.bottom)};
    node.parent = above;
    (above ? above->children : t.top_level).push_back(&node);
    if (!above) {
        node.surface = std::make_shared<desktop::Surface>();
        node.surface->window = window;
        node.surface->thread = gettid();
        node.topmost = how.ex_style & WS_EX_TOPMOST;
    }
    return true;
}

void measure(HWND window, bool resizing) {
    const RECT rect = with_node(window, [](Node& node) { return node.rect; });
    const RECT client = desktop::measure_client(window, rect, resizing);
    with_node(window, [&](Node& node) { node.client = client; });
}

// A window's procedure until its first message, WM_CREATE. After that desktop_proc takes its place.
Param first_proc(void* object, HWND window, uint32_t message, Param, Param) {
    if (message != WM_CREATE) return 0;
    const Opening& opening = *static_cast<Opening*>(object);
    if (!add_node(window, opening)) return -1;
    set_window_proc(window, {desktop_proc, nullptr});
    measure(window, false);
    return desktop_proc(nullptr, window, WM_CREATE, 0, as_param(&opening.how));
}

}  // namespace

bool register_window_class(const std::u16string& name, uint32_t style, HBRUSH brush,
                           HCURSOR cursor) {
    std::lock_guard hold(tree().lock);
    if (!register_class(name, style, kDesktopDefault)) return false;
    classes()[name] = {brush, cursor};
    return true;
}

HWND open_window(const CREATESTRUCT& how, const WindowProc* procedure) {
    thread_local const ThreadEnd end;
    set_input_router(desktop::route_input);
    set_screen_dc_maker([] { return get_dc(nullptr); });
    desktop::listen_to_driver();

    CREATESTRUCT hidden = how;
    hidden.style &= ~WS_VISIBLE;
    Opening opening{how, procedure ? *procedure : kDesktopDefault};
    const WindowProc first{first_proc, &opening};
    const HWND window = create_window(hidden, &first);
    if (!window) return nullptr;
    measure(window, true);
    desktop::send_size(window);
    desktop::send_move(window);
    if (how.style & WS_VISIBLE) show_window(window, SW_SHOW);
    return is_window(window) ? window : nullptr;
}

WindowProc subclass_window(HWND window, WindowProc procedure) {
    return with_node(window, [&](Node& node) { return std::exchange(node.procedure, procedure); });
}

}  // namespace platform
