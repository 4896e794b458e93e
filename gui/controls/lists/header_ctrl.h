// The native header, painted from the skin. It stores the column and the direction by which the
// user wants the rows sorted, and sorts nothing itself.
#pragma once

#include "gui/engine/engine.h"
#include "platform/desktop/controls/list_view/header.h"

namespace zn {

class HeaderCtrl : public NativeCtrl<CHeaderCtrl> {
 public:
    enum SortType : uint32_t { kAscending = 1, kDescending = 2 };
    static constexpr int kHeight = 20;  // of a header that lies above its buddy

    HeaderCtrl() : Skinned(kCtrlHeader) {}

    // A click has changed these before HDN_ITEMCLICKW tells of it.
    uint32_t GetSortType() const { return sort_type_; }
    void SetSortType(uint32_t type) { SetSort(type, sort_index_); }
    int GetSortIndex() const { return sort_index_; }
    void SetSortIndex(int index) { SetSort(sort_type_, index); }
    void GetSort(uint32_t& type, int& index) const;
    void SetSort(uint32_t type, int index);

    // The buddy gets the header's notifications as kMsgBuddyNotify. Unless the buddy is the
    // header's parent, the header takes a strip at the buddy's top, and the buddy shrinks by it.
    // Returns the buddy, or null when that is no window.
    HWND SetBuddyWnd(HWND buddy, int flag = 0) override;
    HWND GetBuddyWnd() const override { return buddy_; }

    void OnDraw(DrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override { return OnMousePress(event); }
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnReflectNotify(NotifyEvent* event) override;
    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;

 private:
    int column_under(POINT point) const;
    void hover(int column);
    void paint_column(HDC dc, const Drawing& drawing, int column);

    HWND buddy_ = nullptr;
    uint32_t sort_type_ = kAscending;
    int sort_index_ = 0;
    int pressed_ = -1, hovered_ = -1;
    int width_at_press_ = 0;  // tells the drag of an edge from a click
};

}  // namespace zn
