/*
 * Turns bar messages, wheel turns and requests to reveal a part into a pixel offset. They all end
 * in scroll_to(), which limits the offset, moves the bar and calls scroll_event(). A derived class
 * calls content_changed() when its content height changes, so that the bar's range is renewed
 * before the offset is limited again.
 */
#include "gui/controls/shared/scrolled_ctrl.h"

#include <algorithm>

#include "gui/engine/helpers/utilities.h"

namespace zn {
namespace {

constexpr int kLinesToANotch = 3;

}  // namespace

void ScrolledCtrl::OnInit(InitEvent* event) {
    DrawnCtrl::OnInit(event);
    EnableScrlBar();
}

void ScrolledCtrl::OnSize(SizeEvent* event) {
    DrawnCtrl::OnSize(event);
    content_changed();
}

void ScrolledCtrl::OnVertScrl(ScrlEvent* event) {
    scroll_to(scrolled_position(m_hWnd, SB_VERT, make_param(event->code, event->position),
                                line_height()));
}

int ScrolledCtrl::OnMouseWheel(MouseWheelEvent* event) {
    if (content_height() <= view_height()) return 0;
    // Multiplies before dividing, so that parts of a notch count. With lines of 20 pixels, a full
    // notch of WHEEL_DELTA moves 60 pixels.
    scroll_to(scrolled_ - event->delta * kLinesToANotch * line_height() / WHEEL_DELTA);
    return 1;
}

void ScrolledCtrl::scroll_to(int position) {
    // The outer max comes last: content shorter than the view would otherwise give a negative
    // offset.
    scrolled_ = std::max(0, std::min(position, content_height() - view_height()));
    set_scroll_pos(m_hWnd, SB_VERT, scrolled_);
    scroll_event();
}

void ScrolledCtrl::reveal(int top, int bottom) {
    // The top wins when the part is higher than the view. With a view of 100 at offset 0, the part
    // from 150 to 170 scrolls to 70.
    scroll_to(std::min(std::max(scrolled_, bottom - view_height()), top));
}

void ScrolledCtrl::content_changed() {
    if (is_empty(client())) return;
    ScrlInfo bar(SIF_RANGE | SIF_PAGE);
    // A bar's range includes its last value, hence one less than the height. With the page size,
    // Windows then stops the thumb at height minus view, the same limit as in scroll_to().
    bar.nMax = std::max(0, content_height() - 1);
    bar.nPage = std::max(1, view_height());
    set_scroll_info(m_hWnd, SB_VERT, bar);
    scroll_to(scrolled_);
}

}  // namespace zn
