// A list of texts of one height, of which one may be selected.
#pragma once

#include <deque>

#include "platform/desktop/controls/control.h"
#include "platform/desktop/controls/lists/list_keys.h"

namespace platform {

constexpr uint32_t LBS_NOTIFY = 0x01;
constexpr uint32_t LBS_SORT = 0x02;
constexpr uint32_t LBS_OWNERDRAWFIXED = 0x20;
constexpr uint32_t LBS_HASSTRINGS = 0x40;  // every list box has strings

// Codes of WM_COMMAND, sent only with LBS_NOTIFY, and only for what the user does.
constexpr uint32_t LBN_SELCHANGE = 1;
constexpr uint32_t LBN_DBLCLK = 2;

constexpr int LB_ERR = -1;

class CListBox : public NativeControl {
 public:
    CListBox() : CListBox(u"ListBox") {}

    int GetCount() const { return static_cast<int>(items_.size()); }
    // Both return the new item's index. Only AddString sorts. For InsertString an index of -1 is
    // the end, and one beyond the end gives LB_ERR.
    int AddString(const std::u16string& text);
    int InsertString(int index, const std::u16string& text);
    int DeleteString(int index);  // how many are left; LB_ERR for no item
    void ResetContent();

    std::u16string GetText(int index) const;  // empty for no item
    Param GetItemData(int index) const;       // LB_ERR for no item
    int SetItemData(int index, Param data);

    int GetCurSel() const { return selected_; }
    // Scrolls the item into view. An index that no item has selects none, and answers LB_ERR.
    int SetCurSel(int index);
    int GetTopIndex();
    int GetItemHeight();
    CRect GetItemRect(int index);

    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;
    std::u16string Describe() const override;  // a line for each item, "*" before the selected

 protected:
    explicit CListBox(const char16_t* window_class) : NativeControl(window_class) {}

    // The window in whose name the list asks the parent to measure and draw items: the list itself,
    // or its combo box.
    struct Owner {
        HWND window;
        uint32_t type;
        bool draws, sorts;
    };
    virtual Owner owner() const;
    void paint_item(HDC dc, int index, const RECT& rect, uint32_t state);
    void paint_items(HDC dc);
    void forget_item_height() { item_height_ = 0; }
    int item_at(POINT point);  // -1: none
    // Where a key or a typed letter leads from an item; -1: nowhere.
    int item_after_key(uint32_t key, int from, int page) const;
    int item_after_typing(char16_t letter, int from);

 private:
    struct Item {
        std::u16string text;
        Param data = 0;
    };

    void paint_event(HDC dc) override;
    void press_event(POINT at, uint32_t keys, bool twice) override;
    void move_event(POINT at) override;
    void key_event(uint32_t key) override;
    void character_event(char16_t letter) override;
    SIZE content_size() override;
    SIZE scroll_step() override;
    bool has(int index) const { return index >= 0 && index < GetCount(); }
    bool choose(int index);
    void items_changed();

    std::deque<Item> items_;
    int selected_ = -1;
    int item_height_ = 0;  // 0: not asked for yet
    bool paints_on_callers_ground_ = false;
    TypeAhead typing_;
};

}  // namespace platform
