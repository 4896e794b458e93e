// Device contexts on windows, and the way from what they drew to the screen.
#include <unistd.h>

#include <algorithm>
#include <map>
#include <utility>

#include "platform/desktop/host/host.h"
#include "platform/desktop/input/activation.h"
#include "platform/desktop/tree/node.h"
#include "platform/drawing/dc.h"

namespace platform {
namespace {

using desktop::corner;
using desktop::Node;
using desktop::Surface;
using desktop::with_node;

struct Held {
    int depth = 0;
    std::map<HWND, RECT> drawn;  // by top-level window
};
thread_local Held* held = nullptr;

// Notes where a context draws, and has that shown on the screen when the context ends.
class Work {
 public:
    explicit Work(std::shared_ptr<Surface> surface)
        : surface_(std::move(surface)), layout_(surface_->layout) {}
    Work(const Work&) = delete;
    Work& operator=(const Work&) = delete;

    void note(const RECT& rect) { drawn_ = around(drawn_, rect); }

    ~Work() {
        if (is_empty(drawn_)) return;
        const HWND window = surface_->window;
        if (surface_->layout != layout_ && surface_->thread != static_cast<uint32_t>(gettid())) {
            // The windows' thread has moved some of them while this thread was drawing. This thread
            // may have drawn over any of them, so all that lies where it drew is painted again.
            with_node(window, [this](Node& node) {
                desktop::invalidate(node, moved(drawn_, -corner(node.client)),
                                    desktop::kEverything);
            });
        }
        if (held) {
            held->drawn[window] = around(held->drawn[window], drawn_);
        } else {
            desktop::host().present(window, drawn_);
        }
    }

 private:
    const std::shared_ptr<Surface> surface_;
    const uint32_t layout_;
    RECT drawn_{};
};

// The part of `rect` that can be seen. `rect` and the result count from the window's own corner.
Area visible_part(const Node& node, const RECT& rect) {
    Area area(rect);
    POINT shift{};  // from the window's corner to the corner of `level`
    for (const Node* level = &node;; level = level->parent) {
        const uint32_t style = window_style(level->window);
        if (!level->redraw || (style & (WS_VISIBLE | WS_MINIMIZE)) != WS_VISIBLE) return {};
        if (!level->parent) return area;
        shift = shift - corner(level->rect);
        area.intersect(moved(desktop::at_origin(level->parent->client), shift));
        const std::vector<Node*>& siblings = level->parent->children;
        for (auto above = siblings.rbegin(); *above != level; ++above) {
            const RECT cover = moved((*above)->rect, shift);
            if (area.touches(cover) && desktop::is_shown(**above)) area.subtract(cover);
        }
        shift = shift - corner(level->parent->client);
    }
}

enum class Reach { kClient, kWindow, kScreen };

DcPlace place_in(Node& node, Reach reach, const Area* part) {
    Node& root = desktop::root_of(node);
    if (!root.surface) return {};
    Area clip =
        visible_part(node, reach == Reach::kClient ? node.client : desktop::at_origin(node.rect));
    if (reach != Reach::kScreen && window_style(node.window) & WS_CLIPCHILDREN) {
        for (const Node* child : node.children) {
            if (!desktop::is_shown(*child)) continue;
            clip.subtract(intersection(moved(child->rect, corner(node.client)), node.client));
        }
    }
    if (part) {
        Area wanted = *part;
        wanted.move(corner(node.client));
        clip.intersect(wanted);
    }
    const POINT at = desktop::screen_corner(node) - corner(root.rect);
    clip.move(at);
    const POINT origin = reach == Reach::kClient   ? at + corner(node.client)
                         : reach == Reach::kWindow ? at
                                                   : -corner(root.rect);
    return {root.surface->picture, origin, std::move(clip),
            [work = std::make_shared<Work>(root.surface)](const RECT& rect) { work->note(rect); }};
}

HDC make_window_dc(HWND window, Reach reach, const Area* part = nullptr) {
    if (!window) window = active_window(), reach = Reach::kScreen;
    DcPlace place = with_node(window, [&](Node& node) { return place_in(node, reach, part); });
    if (!place.picture) place.picture = std::make_shared<Picture>(0, 0);
    return make_dc(std::move(place));
}

}  // namespace

namespace desktop {

HDC make_paint_dc(HWND window, const Area& part) {
    return make_window_dc(window, Reach::kClient, &part);
}

HeldScreen::HeldScreen() {
    if (!held) held = new Held;
    ++held->depth;
}

HeldScreen::~HeldScreen() {
    if (--held->depth > 0) return;
    const std::unique_ptr<Held> done(std::exchange(held, nullptr));
    for (const auto& [window, rect] : done->drawn) host().present(window, rect);
}

std::shared_ptr<Picture> screen_picture(const RECT& rect) {
    const auto screen = std::make_shared<Picture>(width_of(rect), height_of(rect));
    const std::vector<HWND> windows = stacked_windows();
    for (auto window = windows.rbegin(); window != windows.rend(); ++window) {
        update_window(*window);
        const auto picture = with_node(*window, [](Node& node) { return node.surface->picture; });
        if (!picture) continue;
        const POINT at = corner(window_rect(*window)) - corner(rect);
        std::lock_guard hold(picture->lock());
        const RECT part = intersection(moved(picture->bounds(), at), screen->bounds());
        for (int y = part.top; y < part.bottom; ++y) {
            std::copy_n(picture->row(y - at.y) + part.left - at.x, width_of(part),
                        screen->row(y) + part.left);
        }
    }
    return screen;
}

}  // namespace desktop

HDC get_dc(HWND window) { return make_window_dc(window, Reach::kClient); }

HDC get_window_dc(HWND window) { return make_window_dc(window, Reach::kWindow); }

void release_dc(HDC dc) { DeleteDC(dc); }

}  // namespace platform
