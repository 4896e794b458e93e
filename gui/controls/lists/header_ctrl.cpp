#include "gui/controls/lists/header_ctrl.h"

#include <utility>

#include "gui/controls/shared/painting.h"

namespace zn {
namespace {

constexpr int kArrowSize = 16;

}  // namespace

void HeaderCtrl::GetSort(uint32_t& type, int& index) const {
    type = sort_type_;
    index = sort_index_;
}

void HeaderCtrl::SetSort(uint32_t type, int index) {
    sort_type_ = type;
    sort_index_ = index;
    Invalidate(false);
}

HWND HeaderCtrl::SetBuddyWnd(HWND buddy, int) {
    if (!is_window(buddy)) return nullptr;
    buddy_ = buddy;
    const HWND parent = window_parent(m_hWnd);
    if (buddy == parent) return buddy;
    const RECT both = screen_to_client(parent, window_rect(buddy));
    move_window(buddy, {both.left, both.top + kHeight, both.right, both.bottom}, true);
    MoveWindow({both.left, both.top, both.right, both.top + kHeight});
    return buddy;
}

int HeaderCtrl::OnReflectNotify(NotifyEvent* event) {
    return buddy_ && zn::SendMsg(buddy_, kMsgBuddyNotify, event->id, as_param(event->header));
}

int HeaderCtrl::column_under(POINT point) const {
    return contains(client(), point) ? column_at(point.x) : -1;
}

void HeaderCtrl::hover(int column) {
    if (std::exchange(hovered_, column) != column) Invalidate(false);
}

Param HeaderCtrl::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_MOUSELEAVE) hover(-1);
    return CHeaderCtrl::DefWindowProc(message, wParam, lParam);
}

// The mouse handlers return 0, so that the native header gets the mouse, too.
int HeaderCtrl::OnMousePress(MouseEvent* event) {
    pressed_ = event->keys & MK_LBUTTON ? column_under(event->point) : -1;
    width_at_press_ = GetTotalWidth();
    return 0;
}

int HeaderCtrl::OnMouseMove(MouseEvent* event) {
    hover(is_pressed() ? -1 : column_under(event->point));
    return 0;
}

int HeaderCtrl::OnMouseRelease(MouseEvent* event) {
    const int column = std::exchange(pressed_, -1);
    if (column >= 0 && column == column_under(event->point) && GetTotalWidth() == width_at_press_)
        SetSort(column == sort_index_ && sort_type_ == kAscending ? kDescending : kAscending,
                column);
    return 0;
}

void HeaderCtrl::paint_column(HDC dc, const Drawing& drawing, int column) {
    HDITEMW title;
    RECT cell;
    if (!GetItem(column, &title) || !GetItemRect(column, &cell) || is_empty(cell)) return;
    const bool buttons = IsStyle(header_style::kButton), sorts = buttons && column == sort_index_;
    uint32_t body = IDDRI_HDR_NORMAL;
    if (buttons && column == hovered_) body = IDDRI_HDR_NORMAL_HOVER;
    if (buttons && column == pressed_ && is_pressed()) body = IDDRI_HDR_NORMAL_PRESSED;
    drawing.Draw(body, dc, cell);
    if (sorts) drawing.Draw(IDDRI_HDR_HIGHLIGHT_PRESSED, dc, cell);
    const RECT outline{cell.left, cell.top, cell.right + 1, cell.bottom};
    DrawRectLine(dc, &outline, drawing.GetColor(IDDRI_HDR_BORDER_COLOR), 1);

    const COLORREF ink = ink_of(
        m_hWnd, GetColorFromId(sorts ? IDDRI_HDR_HIGHLIGHT_TCOLOR : IDDRI_HDR_NORMAL_TCOLOR));
    RECT text = inflated(cell, -kTextPadding, 0);
    if (sorts && IsStyle(header_style::kSort)) {
        RECT arrow = text;
        if ((title.fmt & HDF_JUSTIFYMASK) == HDF_RIGHT) {
            arrow.right = text.left += kArrowSize;
        } else {
            arrow.left = text.right -= kArrowSize;
        }
        draw_symbol(dc, arrow, sort_type_ == kDescending ? u"arrow_drop_down" : u"arrow_drop_up",
                    kArrowSize, ink);
    }
    paint_text(dc, GetFontFromId(), ink, title.text, text, cell_format(title.fmt));
}

void HeaderCtrl::OnDraw(DrawEvent* event) {
    if (!event->drawing) return Skinned::OnDraw(event);
    RECT all = *event->rect;
    event->drawing->Draw(IDDRI_BKGND, *event->dc, all);
    ++all.right;
    DrawRectLine(*event->dc, &all, event->drawing->GetColor(IDDRI_HDR_BORDER_COLOR), 1);
    for (int column = 0; column < GetItemCount(); ++column)
        paint_column(*event->dc, *event->drawing, column);
}

}  // namespace zn
