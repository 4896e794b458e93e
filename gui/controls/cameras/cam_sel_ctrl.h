// A grid of cameras. The cells show their numbers from 1, but the functions count from 0.
//
// Dragging selects a run of cells with the left button, and deselects it with the right one. A left
// click toggles a single cell. The arrows go from cell to cell, and with Shift they mark a run of
// cells. The space bar selects the marked cells, or deselects them when all are selected. The user
// can't change a disabled cell; the functions can.
#pragma once

#include "gui/controls/chart/chart_ctrl.h"

namespace zn {

struct tagNMCamSel {
    NMHDR hdr{};
    int first = 0, last = 0;
};

class CamSelCtrl : public ChartCtrl {
 public:
    static constexpr int32_t kChanged = -98;

    CamSelCtrl() : ChartCtrl(kCtrlCamSel, u"CamSelCtrl"), cells_(16) {}

    void SetCamCount(int count);  // all unselected and enabled
    int GetCamCount() const { return count_of(cells_); }
    void RemAllCam() { SetCamCount(0); }
    void SetColCount(int columns);
    int GetColCount() const { return columns_; }

    // IsCamSel returns the very value that SetCamSel has stored. The setters answer whether there
    // was any such cell; SetCamEnableRange always answers 1.
    int IsCamSel(int cam) const { return element_at(cells_, cam) ? cells_[cam].selected : 0; }
    int SetCamSel(int cam, int value) { return SetCamSel(cam, cam, value); }
    int SetCamSel(int first, int last, int value);
    // A bit for each of the first 64; the others become unselected.
    int SetCamSelMask(uint64_t mask);
    int GetCamSel(uint64_t& mask) const;  // leaves bits without a cell as they are
    int SetCamEnable(int cam, int enable, int /*redraw*/ = 1);
    int SetCamEnableRange(int first, int last, int enable, int /*redraw*/ = 1);

    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    // The numbers of those that are selected: "1 3 4".
    std::u16string Describe() const override;

 private:
    struct Cell {
        int selected = 0;
        bool disabled = false;
    };

    void paint(HDC dc, const Drawing& drawing) override;
    RECT rect_of(int cam) const;
    int cam_at(POINT point) const;  // -1: none
    int row_count() const { return (GetCamCount() + columns_ - 1) / columns_; }
    void change_run(bool value);

    std::vector<Cell> cells_;
    int columns_ = 16;
    // The two ends of the run that is dragged, or marked by keys.
    int first_ = 0, current_ = 0;
    bool selects_ = false;
};

}  // namespace zn
