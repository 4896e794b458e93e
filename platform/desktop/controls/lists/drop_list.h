// The list of a combo box. It never has the focus; while it is open it has the mouse, so that a
// click anywhere else closes it. Its selection is only the item that is pointed at.
#pragma once

#include "platform/desktop/controls/lists/combo_box.h"

namespace platform {

class CComboBox::DropList : public CListBox {
 public:
    explicit DropList(CComboBox& box) : CListBox(u"ComboLBox"), box_(box) {}

    void open(const RECT& on_screen, int selected);
    void close();

    using CListBox::forget_item_height;
    using CListBox::item_after_key;
    using CListBox::item_after_typing;
    using CListBox::paint_item;

    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;

 private:
    Owner owner() const override;
    void paint_event(HDC dc) override;
    void press(POINT at);

    CComboBox& box_;
};

}  // namespace platform
