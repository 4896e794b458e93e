// The drives as bars, on which the operator chooses where to record. Its operations are those of
// DriveAllocation. It reports each event of DriveAllocation to its parent with a tagNMDbAlloc.
#pragma once

#include "gui/controls/chart/chart_ctrl.h"
#include "gui/controls/storage/drive_allocation.h"

namespace zn {

struct tagNMDbAlloc {
    NMHDR hdr{};
    uint32_t drive = 0;
    int entry = 0;  // or kDriveCell, kFreeCell
    Param data = 0;
};

class DbAllocCtrl : public ChartCtrl, public DriveAllocation {
 public:
    DbAllocCtrl();

    // Whether the user can change anything by the mouse.
    void Enable(int enable) { editable_ = enable; }
    int IsEnabled() const { return editable_; }
    // Both in client coordinates.
    int GetItemRect(uint32_t drive, int entry, RECT& rect) const;
    int HitTest(POINT point, uint32_t& drive, int& entry, int& released) const;

    void OnRelease(ReleaseEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseWheel(MouseWheelEvent* event) override;
    // A line for each drive: its cells' texts between " | ", a selected one with "*" in front.
    std::u16string Describe() const override;

 private:
    void on_change() override;
    void tell(int32_t code, uint32_t drive, int entry) override;
    int content_height() const override { return GetDriveCount() * GetItemHeight(); }
    int line_height() const override { return GetItemHeight(); }
    void paint(HDC dc, const Drawing& drawing) override;
    std::vector<Cell> shown_cells() const;

    bool editable_ = true;
};

}  // namespace zn
