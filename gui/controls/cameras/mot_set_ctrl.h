// The editor of motion zones: the current zone's grid over a camera's picture. A drag with the left
// button sets a rectangle of blocks, one with the right clears it. The arrows go from block to
// block, with Shift they span a rectangle, which the space bar toggles. Its operations are those of
// MotionZones.
#pragma once

#include <functional>
#include <optional>

#include "gui/controls/cameras/motion_zones.h"
#include "gui/controls/chart/chart_ctrl.h"
#include "gui/controls/shared/cell_span.h"
#include "platform/fitted.h"

namespace zn {

class MotSetCtrl : public ChartCtrl, public MotionZones {
 public:
    static constexpr int32_t kChanged = -98;  // an NMCTRL, whose index is 1 when blocks were set

    MotSetCtrl() : ChartCtrl(kCtrlMotSet, u"MotSetCtrl") {}

    // Copies the pixels. Their layout is the one that LoadImg takes.
    void SetImg(const uint8_t* rgb24, int width, int height);
    void SetImg(HIMG borrowed);
    // For moving pictures: `painter` draws the newest one whenever the control is painted.
    using Painter = std::function<void(HDC, const RECT& where)>;
    void SetImg(Painter painter, SIZE picture);
    void RemImg() { SetImg(HIMG{}); }
    // Where a picture of this proportion lies. The grid lies there, too.
    RECT place_for(SIZE picture) const { return fitted(client(), picture); }
    void SetMarkColour(COLORREF colour) { mark_ = colour, repaint(); }  // in place of the skin's

    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    // The current zone, a line a row: "!" for a block where motion was seen (the test mark), "#"
    // for any other that is set, "." for the rest.
    std::u16string Describe() const override;

 private:
    void on_change() override { repaint(); }
    void paint(HDC dc, const Drawing& drawing) override;
    POINT corner_of(const Zone& zone, int column, int row) const;
    POINT block_at(const Zone& zone, POINT point) const;  // the nearest
    void change_blocks(bool set);

    SIZE size_{};  // of the picture
    HIMG picture_ = nullptr;
    OwnedImg own_picture_;
    Painter painter_;  // in place of the picture
    std::optional<COLORREF> mark_;
    CellSpan span_;  // of blocks
};

}  // namespace zn
