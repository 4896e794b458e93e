// A list of camera states in groups of columns side by side, each under a header of its own. Its
// items are those of StatusTable. Columns can be inserted only after the first call of
// SetMultiColumn. Only programs outside the suite use it.
#pragma once

#include "gui/controls/cameras/status_table.h"
#include "gui/controls/chart/chart_ctrl.h"
#include "platform/desktop/controls/list_view/list_records.h"

namespace zn {

class HeaderCtrl;
class ImgList;

struct tagNMCamSts {
    NMHDR hdr{};
    int item = 0, group = 0;
};

class CamStsCtrl : public ChartCtrl, public StatusTable {
 public:
    static constexpr int32_t kSelected = -98;

    CamStsCtrl() : ChartCtrl(kCtrlCamSts, u"CamStsCtrl") {}

    void SetMultiColumn(int groups);  // a later call keeps the columns
    // Columns are the same in all groups. The insertions answer the index, or -1.
    int InsertColumn(int index, const LVCOLUMNW* column);
    int InsertColumn(int index, const char16_t* text, int format = LVCFMT_LEFT, int width = -1);
    int AddColumn(const LVCOLUMNW* column) { return InsertColumn(column_count(), column); }
    int GetColumn(int index, LVCOLUMNW* column) const;
    int SetColumn(int index, const LVCOLUMNW* column);
    int DeleteColumn(int index);
    void DeleteAllColumns();

    // The setter counts from 1, and notifies; the getter counts from 0.
    void SetSelectedItem(int number);
    int GetSelectedItem() const { return selected_; }
    int GetSelectedColumn() const;  // the selected item's group
    // The index that an item at this place has, or would have. -1 outside the rows.
    int HitTest(POINT point) const;

    void SetItemHeight(int height);  // of the headers too
    int GetItemHeight() const { return item_height_; }
    void SetImgList(const ImgList* borrowed) { images_ = borrowed, repaint(); }
    const ImgList* GetImgList() const { return images_; }

    void OnRelease(ReleaseEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    // A line for each item: its texts between " | ", the selected one with "*" in front.
    std::u16string Describe() const override;

 private:
    int column_count() const override;
    void on_change() override;
    void tell(int32_t code, int index) override;
    int content_height() const override { return group_size() * item_height_; }
    int view_height() const override { return client().bottom - item_height_; }
    int line_height() const override { return item_height_; }
    void lay_out() override;
    void paint(HDC dc, const Drawing& drawing) override;
    void paint_lines(HDC dc) const;
    void paint_cell(HDC dc, const Cell& cell, RECT rect, int format) const;
    int group_left(int group) const { return client().right * group / GetMultiColumn(); }
    RECT rect_of(int index) const;
    void fit_columns();

    std::vector<HeaderCtrl*> headers_;  // its children
    const ImgList* images_ = nullptr;
    int item_height_ = 16;
    int selected_ = -1;
    bool ever_selected_ = false;  // until then the first row is marked
};

}  // namespace zn
