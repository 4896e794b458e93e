// A list of items, as rows under a header or as icons with a name. Texts and images can be left to
// the parent, who is asked for them when they are shown.
#pragma once

#include <deque>

#include "platform/desktop/controls/list_view/header.h"
#include "platform/desktop/controls/list_view/list_records.h"
#include "platform/desktop/controls/lists/list_keys.h"

namespace platform {

HDITEMW header_item(const LVCOLUMNW& column);

class CListCtrl : public NativeControl {
 public:
    CListCtrl();

    uint32_t GetExtendedStyle() const { return extended_style_; }
    void SetExtendedStyle(uint32_t style);
    // The image lists stay the caller's.
    void SetImageList(const CImageList* images, int kind);
    void SetBkColor(COLORREF colour);
    void SetTextColor(COLORREF colour);

    // Column n shows sub-item n.
    CHeaderCtrl* GetHeaderCtrl() { return &header_; }
    int InsertColumn(int column, const std::u16string& title, int format = LVCFMT_LEFT,
                     int width = -1);
    int InsertColumn(int column, const LVCOLUMNW* description);
    bool DeleteColumn(int column);
    int GetColumnWidth(int column) const;
    bool SetColumnWidth(int column, int width);  // LVSCW_AUTOSIZE: fits title and rows in view

    int GetItemCount() const { return static_cast<int>(rows_.size()); }
    // Returns the new item's index, or -1 on failure. An index beyond the last item means the end.
    int InsertItem(const LVITEMW* item);
    int InsertItem(int index, const std::u16string& text, int image = I_IMAGENONE);
    // The parent gets LVN_DELETEITEM for each item before the item goes, also when the window is
    // destroyed. Only this object's destructor doesn't send it.
    bool DeleteItem(int index);
    bool DeleteAllItems();
    bool GetItem(LVITEMW* item);
    bool SetItem(const LVITEMW* item);
    std::u16string GetItemText(int index, int column);
    bool SetItemText(int index, int column, const std::u16string& text);
    Param GetItemData(int index) const;
    bool SetItemData(int index, Param data);

    uint32_t GetItemState(int index, uint32_t mask) const;
    bool SetItemState(int index, uint32_t state, uint32_t mask);  // -1: of all items
    // The next item after `index` that has all these LVNI_ states, or -1.
    int GetNextItem(int index, uint32_t states) const;
    // Where a selection with Shift begins.
    int GetSelectionMark() const { return mark_; }
    void SetSelectionMark(int index) { mark_ = has(index) ? index : -1; }

    bool GetItemRect(int index, RECT* rect, int part = LVIR_BOUNDS) {
        return GetSubItemRect(index, 0, part, rect);
    }
    bool GetSubItemRect(int index, int column, int part, RECT* rect);
    int HitTest(POINT point);  // -1: no item
    bool EnsureVisible(int index, bool partly_is_enough = false);
    int GetTopIndex();
    int GetCountPerPage();

    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;
    // A line for each item with tabs between its texts, "*" before the selected.
    std::u16string Describe() const override;

 private:
    struct Row {
        std::vector<std::u16string> texts;
        int image = I_IMAGENONE;
        uint32_t state = 0;
        Param data = 0;
    };

    // Items fill cells of one size: line by line, or with LVS_LIST column by column.
    struct Grid {
        SIZE cell;
        int run;  // the cells in one line, or in one column
        bool by_columns;
    };

    // list_view.cpp: items and their states.
    bool has(int index) const { return index >= 0 && index < GetItemCount(); }
    LVITEMW shown_item(int index, int column);
    bool change_state(int index, uint32_t state, uint32_t mask);
    bool tell_of_item(int32_t code, NMLISTVIEW record);
    void items_changed();

    // list_layout.cpp: columns, and where items lie.
    void layout_event() override;
    void scroll_event(POINT by) override;
    RECT view() const override;
    SIZE content_size() override;
    SIZE scroll_step() override { return {kRowHeight, grid().cell.cy}; }
    uint32_t view_kind() const { return GetStyle() & LVS_TYPEMASK; }
    const CImageList* images() const;
    Grid grid() const;
    RECT cell_rect(int index) const;  // in coordinates of the content
    std::pair<int, int> items_in_view() const;
    void place_header();
    void take_header_notice(const NMHDR& notice);

    // list_paint.cpp
    void paint_event(HDC dc) override;
    void paint_item(HDC dc, int index, bool parent_asks);
    void paint_cell(HDC dc, int index, int column, const NMLVCUSTOMDRAW& cell);
    void paint_grid_lines(HDC dc);
    Param ask_to_draw(NMLVCUSTOMDRAW& record, uint32_t stage);

    // list_input.cpp
    void press_event(POINT at, uint32_t keys, bool twice) override;
    void release_event(POINT at) override;
    void key_event(uint32_t key) override;
    void character_event(char16_t letter) override;
    void right_click(POINT at, bool pressed);
    bool tell_of_click(int32_t code, POINT at);
    bool go_to(int index, bool with_shift, bool with_control);
    bool select_only(int first, int last);

    CHeaderCtrl header_;
    std::deque<Row> rows_;
    int selected_count_ = 0;
    int focused_ = -1, mark_ = -1;
    uint32_t extended_style_ = 0;
    const CImageList *large_images_ = nullptr, *small_images_ = nullptr;
    COLORREF background_ = look::kPanel, text_colour_ = look::kText;
    bool click_follows_ = false;
    POINT clicked_at_{};
    TypeAhead typing_;
};

}  // namespace platform
