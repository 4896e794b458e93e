#include "gui/engine/panels/scrl_panel.h"

#include <algorithm>

#include "gui/engine/helpers/utilities.h"
#include "gui/engine/layout/rsz_rule.h"

namespace zn {
namespace {

constexpr int kLine = 10;
constexpr int kLinesToANotch = 4;
constexpr int kAround = 20;  // room around a control that is revealed, so that its label shows, too

}  // namespace

void ScrlPanel::SetScrlRect(int width, int height, int empty_right) {
    content_ = {width, height};
    empty_right_ = empty_right;
    EnableScrlBar();
    fit_bars();
    RecalcLayout(1, 0);
}

POINT ScrlPanel::scroll_position() const {
    return {scroll_pos(m_hWnd, SB_HORZ), scroll_pos(m_hWnd, SB_VERT)};
}

// A bar that appears takes room from the client area, so the size is asked again for the second.
void ScrlPanel::fit_bars() {
    for (const int bar : {SB_VERT, SB_HORZ}) {
        const int length = bar == SB_VERT ? content_.cy : content_.cx;
        const RECT client = client_rect(m_hWnd);
        ScrlInfo info(SIF_RANGE | SIF_PAGE);
        info.nMax = std::max(length - 1, 0);
        info.nPage = bar == SB_VERT ? client.bottom : client.right;
        if (length > 0 || scroll_info(m_hWnd, bar).nMax > 0) set_scroll_info(m_hWnd, bar, info);
    }
    follow_bars();
}

// Moves the content up and left as far as the bars say. The layout rules place the controls in the
// content.
void ScrlPanel::follow_bars() {
    if (!GetRszRule()) return;
    const POINT at = scroll_position();
    const RECT client = client_rect(m_hWnd), before = GetRszRule()->GetOffset();
    const int below_bar =
        IsStyle(WS_VSCROLL) ? std::min(empty_right_, scroll_bar_look(m_hWnd).thickness) : 0;
    GetRszRule()->SetOffset({-at.x, -at.y, std::min(client.right - content_.cx, -below_bar) + at.x,
                             std::min(client.bottom - content_.cy, 0) + at.y});
    const POINT by{-at.x - before.left, -at.y - before.top};
    if (by != POINT{}) ScrollWindow(by.x, by.y);
}

void ScrlPanel::OnSize(SizeEvent* event) {
    fit_bars();
    Panel::OnSize(event);
}

void ScrlPanel::scroll_to(int bar, int position) {
    set_scroll_pos(m_hWnd, bar, position);
    follow_bars();
}

void ScrlPanel::scroll(int bar, const ScrlEvent& event) {
    scroll_to(bar, scrolled_position(m_hWnd, bar, make_param(event.code, event.position), kLine));
}

void ScrlPanel::OnHorzScrl(ScrlEvent* event) { scroll(SB_HORZ, *event); }
void ScrlPanel::OnVertScrl(ScrlEvent* event) { scroll(SB_VERT, *event); }

int ScrlPanel::OnMouseWheel(MouseWheelEvent* event) {
    if (!IsStyle(WS_VSCROLL)) return 0;
    scroll_to(SB_VERT, scroll_position().y - event->delta * kLinesToANotch * kLine / WHEEL_DELTA);
    return 1;
}

void ScrlPanel::Reveal(HWND inside) {
    if (!IsStyle(WS_VSCROLL)) return;
    const RECT place = screen_to_client(m_hWnd, window_rect(inside));
    const int above = std::min(place.top - kAround, 0);
    const int below = std::max(place.bottom + kAround - client_rect(m_hWnd).bottom, 0);
    scroll_to(SB_VERT, scroll_position().y + (above ? above : below));
}

}  // namespace zn
