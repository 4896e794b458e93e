// A table whose cells are real controls, of one type in each column. Add the columns first, then
// the rows. The grid's parent gets the cells' commands and notifications as if the cells were its
// own children: FindItem says which cell an id is. Tab walks through the cells, and Ctrl+Tab leaves
// them.
//
// When a row or column does not exist, or the cell is a control of another type, functions return
// 0, or -1 in place of an index or a width.
#pragma once

#include "gui/controls/grid/grid_cell.h"
#include "gui/controls/grid/grid_layout.h"
#include "gui/controls/shared/scrolled_ctrl.h"

namespace zn {

// The grid sends this notification for each cell of a new row, so that the owner can fill a combo
// box, set a slider's range...
constexpr int32_t kGridCellMade = -98;
struct NMGRIDCELL {
    NMHDR hdr{};
    int row = 0, column = 0;
    GridCell cell{};
};

class GridChildCtrl : public ScrolledCtrl {
 public:
    GridChildCtrl() : ScrolledCtrl(kCtrlGridChild, u"GridChildCtrl") {}

    // ---- Columns. Adding or removing one doesn't change the cells of rows that exist already.
    // Inserts a column before `index`, or with -1 at the end. `type` is a GridCellType, and
    // `format` has GridFormat bits.
    int InsertColumn(int index, int width, const char16_t* title, uint32_t type, uint32_t format);
    int AddColumn(int width, const char16_t* title, uint32_t type, uint32_t format = kGridLeft) {
        return InsertColumn(-1, width, title, type, format);
    }
    int GetColumnCount() const { return static_cast<int>(layout_.columns.size()); }
    // With `merge`, the column's title also covers the next column, and no gap lies between the
    // two.
    void MergeColumn(int column, int merge);

    // ---- Rows
    int InsertItem(int index);  // before that index, or with -1 at the end
    int AddItem() { return InsertItem(-1); }
    void RemAllItem();
    int GetItemCount() const { return static_cast<int>(rows_.size()); }
    int EnableItem(int row, int enable);  // all but its check boxes
    void SetItemIntv(int horizontal, int vertical);

    // ---- Cells (grid_values.cpp)
    int FindItem(uint32_t id, int& row, int& column) const;
    GridCell cell_at(int row, int column) const;
    // Of labels and edits, as a text or a number.
    int GetItemText(int row, int column, WndTextTarget target) const;
    int SetItemText(int row, int column, const WndText& text);
    // Of sliders.
    int SetItemRange(int row, int column, int least, int most);
    int GetItemValue(int row, int column, int& value) const;
    int SetItemValue(int row, int column, int value);
    // Of combo boxes.
    int GetItemCurSel(int row, int column, int& item) const;
    int SetItemCurSel(int row, int column, int item);
    int GetItemData(int row, int column, int item, int& data) const;
    // Of check boxes and radio buttons.
    int GetItemCheck(int row, int column, uint32_t& check) const;
    int SetItemCheck(int row, int column, uint32_t check);

    void OnPreInit(PreInitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    void OnEnable(EnableEvent*) override {
        RedrawWindow(nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    }
    int OnKeyPress(KeyEvent* event) override;
    void OnFocusIn(FocusEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    // A line for each row, with tabs between the values of its cells.
    std::u16string Describe() const override;

    // ---- Only for programs outside the suite
    int RemColumn(int column);
    void RemAllColumn();
    int GetColumnWidth(int column) const;
    int SetColumnWidth(int column, int width);
    uint32_t GetColumnType(int column) const;
    uint32_t GetColumnFormat(int column) const;
    int SetColumnFormat(int column, uint32_t format);
    int GetColumnText(int column, char16_t* title, int size) const;
    int SetColumnText(int column, const char16_t* title);
    int RemItem(int row);
    int GetItemHeight() const { return layout_.row_height; }
    void SetItemHeight(int height);
    int GetItemHorzIntv() const { return layout_.horz_gap; }
    int GetItemVertIntv() const { return layout_.vert_gap; }
    void GetItemIntv(int& horizontal, int& vertical) const;
    int GetItemText(int row, int column, char16_t* text, int size) const;
    int GetItemRange(int row, int column, int& least, int& most) const;
    int GetItemData(int row, int column, int item, uint16_t& data) const;
    int GetItemState(int row, int column, uint32_t& states) const;
    int SetItemState(int row, int column, uint32_t states);

 private:
    struct Slot {
        GridCell cell;
        bool covered = false;  // hidden by the grid, since it would lie under the titles
    };

    int content_height() const override { return GetItemCount() * layout_.row_height; }
    int line_height() const override { return layout_.row_height; }
    int view_height() const override { return client().bottom - layout_.row_height; }
    void scroll_event() override;
    void place(Slot& slot, int row, int column);
    bool has_row(int row) const { return row >= 0 && row < GetItemCount(); }
    bool has_column(int column) const { return column >= 0 && column < GetColumnCount(); }
    HWND text_cell(int row, int column) const;
    static bool takes_focus(const Slot& slot);
    void focus_cell(int row, HWND cell);
    bool move_focus(HWND from, int direction);
    bool move_along_column(HWND from, int direction);

    GridLayout layout_;
    std::vector<std::vector<Slot>> rows_;
};

}  // namespace zn
