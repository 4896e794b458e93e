#include "gui/engine/popups/drop_downs.h"

#include <algorithm>
#include <utility>

#include "gui/engine/core/children.h"
#include "gui/engine/core/skin_engine.h"
#include "platform/desktop/tree/monitors.h"

namespace zn {
namespace {

struct DropDown {
    HWND window, opener;
};
std::vector<DropDown> open_ones;

bool is_in_drop_down(HWND window) {
    for (; window; window = parent_or_owner(window)) {
        const auto is_it = [&](const DropDown& drop) { return drop.window == window; };
        if (std::any_of(open_ones.begin(), open_ones.end(), is_it)) return true;
    }
    return false;
}

}  // namespace

void close_drop_downs() {
    for (const DropDown& drop : std::exchange(open_ones, {})) {
        if (const CWnd* const object = CWnd::FromHandle(drop.window))
            send_message(drop.opener, kMsgDropWndClosed, as_param(object), 0);
        destroy_and_delete(drop.window);
    }
}

bool closes_drop_downs(HWND window, uint32_t message) {
    const bool click = message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN ||
                       message == WM_NCLBUTTONDOWN || message == WM_NCRBUTTONDOWN;
    if (!click || open_ones.empty() || is_in_drop_down(window)) return false;
    close_drop_downs();
    return true;
}

void SkinEngine::ShowDropWnd(CWnd* drop, const RECT* rect, const RECT* anchor) {
    if (!CWnd::handle_of(drop)) return;
    if (rect && anchor) {
        const RECT room = monitor_of(*anchor).rcWork;
        drop->MoveWindow(
            moved(*rect, {rect->right > room.right ? anchor->right - rect->right : 0,
                          rect->bottom > room.bottom ? anchor->top - rect->bottom : 0}));
    }
    // The window may also be destroyed elsewhere, for example with the box that it dropped from.
    // The object is deleted in any case.
    delete_with_window(drop);
    open_ones.push_back({drop->m_hWnd, hwnd()});
    drop->ShowWindow(SW_SHOW);
}

void SkinEngine::PostDestroyDropWnd() { PostMsg(kMsgCloseDropWnds); }

}  // namespace zn
