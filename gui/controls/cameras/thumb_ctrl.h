// Small pictures with their times, from left to right and wrapping: what a search has found.
#pragma once

#include "gui/controls/chart/chart_ctrl.h"

namespace zn {

class ThumbCtrl : public ChartCtrl {
 public:
    // The notifications. Each comes with an NMCTRL that holds the item's index and data.
    static constexpr int32_t kSelected = -99, kDoubleClicked = -98;
    // Comes once for each item, while it is still there, even when the window ends. The owner frees
    // the item's data.
    static constexpr int32_t kRemoved = -97;

    ThumbCtrl() : ChartCtrl(kCtrlThumbnail, u"ThumbCtrl") {}

    // Adds a picture: rows of blue, green, red without padding, the lowest first. A small copy is
    // kept. Without pixels, the item shows the picture of _SetItemNull. Scrolls to the item and
    // returns its index.
    int AddItem(const uint8_t* pixels, int width, int height, utime time, Param data);
    void RemAllItems();
    int GetItemCount() const { return count_of(items_); }
    Param GetItemData(int index) const {
        return element_at(items_, index) ? items_[index].data : 0;
    }
    int GetItemTime(int index, utime& time) const;
    int GetCurSel() const { return selected_; }
    void SetCurSel(int index);                // -1: none
    void SetItemSize(int width, int height);  // of a picture
    void _SetItemNull(HIMG taken_over);

    void OnRelease(ReleaseEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    // A line for each item: its time, the selected one with "*" in front.
    std::u16string Describe() const override;

 private:
    struct Item {
        std::vector<uint8_t> jpeg;  // empty without a picture
        utime time;
        Param data;
    };

    int content_height() const override {
        return items_.empty() ? 0 : cell_of(GetItemCount() - 1).bottom;
    }
    int line_height() const override { return cell_size().cy / 3; }
    void paint(HDC dc, const Drawing& drawing) override;
    SIZE cell_size() const;
    int columns() const;
    RECT cell_of(int index) const;  // unscrolled
    int item_at(POINT point) const;
    void show(int index);
    void select_and_tell(int index, int32_t code);

    std::vector<Item> items_;
    OwnedImg no_picture_;
    SIZE picture_size_{120, 99};
    int selected_ = -1;
    bool removing_ = false;
};

}  // namespace zn
