#include "platform/desktop/controls/lists/drop_list.h"

#include "platform/drawing/drawing.h"

namespace platform {

void CComboBox::DropList::open(const RECT& on_screen, int selected) {
    if (!m_hWnd) {
        CreateEx(WS_EX_NOACTIVATE | WS_EX_TOPMOST, window_class_, nullptr, WS_POPUP | WS_BORDER,
                 on_screen, &box_, 0);
        set_scroll_bar_look(m_hWnd, {.background = look::kWindow});
    }
    SetFont(box_.GetFont());
    MoveWindow(on_screen);
    scroll_to({});
    SetCurSel(selected);
    ShowWindow(SW_SHOWNA);
    SetCapture();
}

void CComboBox::DropList::close() {
    if (m_hWnd && capture_window() == m_hWnd) ReleaseCapture();
    ShowWindow(SW_HIDE);
}

CListBox::Owner CComboBox::DropList::owner() const {
    return {box_.m_hWnd, ODT_COMBOBOX, box_.has_style(CBS_OWNERDRAWFIXED),
            box_.has_style(CBS_SORT)};
}

void CComboBox::DropList::paint_event(HDC dc) {
    fill_rect(dc, client(), look::kWindow);
    platform::SetTextColor(dc, look::kText);
    paint_items(dc);
}

void CComboBox::DropList::press(POINT at) {
    const POINT on_screen = client_to_screen(m_hWnd, at);
    if (!contains(window_rect(m_hWnd), on_screen)) return box_.ShowDropDown(false);
    // A window that has captured the mouse gets every click as one in its client area, also a click
    // on its scroll bar. So the list passes such a click on to the bar.
    const Param place = make_param(on_screen.x, on_screen.y);
    if (SendMessage(WM_NCHITTEST, 0, place) == HTVSCROLL)
        SendMessage(WM_NCLBUTTONDOWN, HTVSCROLL, place);
}

Param CComboBox::DropList::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN:
            press(point_of(lParam));
            return 0;
        case WM_MOUSEMOVE:
        case WM_LBUTTONUP:
            if (const int index = item_at(point_of(lParam)); index >= 0) {
                message == WM_LBUTTONUP ? box_.choose(index) : void(SetCurSel(index));
            }
            return 0;
        case WM_CAPTURECHANGED:
            box_.ShowDropDown(false);
            return 0;
    }
    return CListBox::DefWindowProc(message, wParam, lParam);
}

}  // namespace platform
