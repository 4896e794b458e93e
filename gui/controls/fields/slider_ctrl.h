// A thumb on a horizontal track. Its range is 0 to 100 at first. The setters send no notifications.
#pragma once

#include <optional>

#include "gui/controls/shared/range.h"
#include "gui/engine/engine.h"

namespace zn {

// Notices with an NMCTRL whose index is the position. A key press sends both.
constexpr int32_t kSliderMoving = -97;    // at the press, and at each change while it is dragged
constexpr int32_t kSliderReleased = -98;  // even when nothing has changed

class SliderCtrl : public DrawnCtrl {
 public:
    SliderCtrl() : DrawnCtrl(kCtrlSlider, u"SliderCtrl") {}

    void GetRange(int& least, int& most) const;
    void SetRange(int least, int most);
    int GetPos() const { return range_.position(); }
    void SetPos(int position);
    // Positions from one tick mark to the next.
    void SetTickFreq(int distance);

    void OnDraw(DrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override { return OnMousePress(event); }
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    void OnCaptureChanged(CaptureChangedEvent*) override { dragged_to_.reset(); }
    void OnCancelMode(CancelModeEvent*) override;
    int OnKeyPress(KeyEvent* event) override;
    void OnFocusIn(FocusEvent*) override { Invalidate(false); }
    void OnFocusOut(FocusEvent*) override { Invalidate(false); }
    std::u16string Describe() const override;  // its position

 private:
    int width_of_item(uint32_t item) const;
    // Where the middle of the thumb starts, and how far it goes. The whole thumb stays between the
    // end pieces.
    int origin() const;
    int travel() const;
    int middle_of(int position) const;
    int position_at(int x) const;
    std::optional<int64_t> position_after(uint32_t key) const;
    void move_and_tell(int position, int32_t code);
    void paint_ticks(HDC dc, const Drawing& drawing, uint32_t item) const;

    Range range_;
    int tick_distance_ = 1;
    // The position under the pointer during a drag. SetPos may have moved the thumb elsewhere.
    std::optional<int> dragged_to_;
};

}  // namespace zn
