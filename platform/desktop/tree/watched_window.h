// A window for tests: it notes its messages, and paints itself in one colour.
#pragma once

#include <algorithm>
#include <optional>
#include <utility>

#include "platform/desktop/classes/application.h"
#include "platform/desktop/classes/window_dc.h"
#include "platform/drawing/picture.h"

namespace platform {

struct WatchedWindow : CWnd {
    using Handler =
        std::function<std::optional<Param>(uint32_t message, Param wParam, Param lParam)>;

    // A child of `parent`, or a top-level window.
    WatchedWindow(const RECT& rect, CWnd* parent = nullptr, uint32_t id = 0, Handler own = {})
        : handler(std::move(own)) {
        CreateEx(0, nullptr, nullptr, WS_VISIBLE | (parent ? WS_CHILD : WS_POPUP), rect, parent,
                 id);
    }

    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        got.push_back({m_hWnd, message, wParam, lParam, nullptr});
        if (const auto answer = handler ? handler(message, wParam, lParam) : std::nullopt)
            return *answer;
        if (message == WM_PAINT) fill_rect(CPaintDC(this), client_rect(m_hWnd), colour);
        return CWnd::WindowProc(message, wParam, lParam);
    }

    // Handles all messages that wait. Returns the messages of these kinds that the window has got,
    // and forgets all messages.
    std::vector<uint32_t> take(std::initializer_list<uint32_t> kinds) {
        run_pending_messages();
        std::vector<uint32_t> found;
        for (const MSG& m : std::exchange(got, {})) {
            if (std::count(kinds.begin(), kinds.end(), m.message)) found.push_back(m.message);
        }
        return found;
    }

    MSG last(uint32_t kind) {
        run_pending_messages();
        const auto found =
            std::find_if(got.rbegin(), got.rend(), [=](const MSG& m) { return m.message == kind; });
        return found == got.rend() ? MSG{} : *found;
    }

    Handler handler;
    COLORREF colour = 0;
    std::vector<MSG> got;
};

// The colour in the window's picture, without having anything painted.
inline COLORREF colour_at(HWND top_level, POINT at) {
    const HDC dc = get_window_dc(top_level);
    const Pixel pixel = *read_pixels(dc, moved({0, 0, 1, 1}, at))->row(0);
    release_dc(dc);
    return colour_of(pixel);
}

}  // namespace platform
