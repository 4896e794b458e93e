// A tree of items, which the user can fold, select, check and drag. All items are unfolded at
// first.
//
// The tree sends NM_CLICK, NM_DBLCLK and kTreeDragged as an NMCTRL whose data is the item, and
// whose index is 1 if the user has used the item's check box. The box changes only after its
// NM_CLICK has returned.
#pragma once

#include <optional>

#include "gui/controls/navigation/tree_items.h"
#include "gui/controls/shared/scrolled_ctrl.h"
#include "platform/drawing/classes/image_list.h"

namespace zn {

constexpr int32_t kTreeDragged = -456;

class TreeCtrl : public ScrolledCtrl {
 public:
    TreeCtrl() : ScrolledCtrl(kCtrlTree, u"TreeCtrl") {}

    // All answer 0 for an item that is not there.
    HTREEITEM InsertItem(const std::u16string& text, int image = -1, Param data = 0,
                         HTREEITEM parent = 0);  // after its siblings
    bool DeleteItem(HTREEITEM item);
    void DeleteAllItems();

    HTREEITEM GetRootItem() const { return items_.first_child(0); }
    HTREEITEM GetChildItem(HTREEITEM item) const { return items_.first_child(item); }
    HTREEITEM GetNextSiblingItem(HTREEITEM item) const { return items_.next_sibling(item); }
    HTREEITEM GetParentItem(HTREEITEM item) const { return items_.parent(item); }
    HTREEITEM GetSelectedItem() const { return items_.find(selected_) ? selected_ : 0; }

    Param GetItemData(HTREEITEM item) const;
    bool SetItemText(HTREEITEM item, const std::u16string& text);
    bool SetItemImage(HTREEITEM item, int image);
    bool GetCheck(HTREEITEM item) const;
    bool SetCheck(HTREEITEM item, bool checked = true);
    void Fold(HTREEITEM item, bool folded = true);
    void SetImageList(const CImageList* images);  // still belongs to the caller

    void OnDraw(DrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override;
    void OnCaptureChanged(CaptureChangedEvent*) override { press_.reset(); }
    int OnKeyPress(KeyEvent* event) override;
    void OnFocusIn(FocusEvent*) override { Invalidate(false); }
    void OnFocusOut(FocusEvent*) override { Invalidate(false); }
    // A line for each row: two blanks a level, "*" when selected, "[x] " or "[ ] ", its text.
    std::u16string Describe() const override;

 private:
    // The parts of a row; those that it lacks have no width.
    struct RowParts {
        RECT whole, button, box, image, text;
    };
    struct Hit {
        HTREEITEM item = 0;
        bool on_button = false, on_box = false;
        POINT at{};
    };

    int content_height() const override;
    int line_height() const override;
    TreeItems::Item* changing(HTREEITEM item);
    RowParts parts_of(int row) const;
    Hit hit(POINT point) const;
    void select(HTREEITEM item);
    void click(HTREEITEM item, bool on_box);
    void end_press();
    void paint_row(HDC dc, const Drawing& drawing, int row) const;
    void paint_lines(HDC dc, HTREEITEM item, const RECT& button) const;

    TreeItems items_;
    HTREEITEM selected_ = 0;
    const CImageList* images_ = nullptr;
    std::optional<Hit> press_;  // until it has become a click or a drag
};

}  // namespace zn
