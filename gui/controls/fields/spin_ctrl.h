// Two arrows that count the number in their buddy's text up and down, and repeat while they are
// held. They never take the focus.
#pragma once

#include "gui/controls/shared/range.h"
#include "gui/controls/shared/region_ctrl.h"

namespace zn {

// Comes when there is no buddy: an NMCTRL whose index is 1 or -1.
constexpr int32_t kSpinStepped = -98;

class SpinCtrl : public RegionCtrl {
 public:
    static constexpr int kWidth = 16;

    SpinCtrl() : RegionCtrl(kCtrlSpin, u"SpinCtrl") {}

    void SetRange(int least, int most) { range_.set_ends(least, most); }  // 0 to 100 at first
    HWND GetBuddyWnd() const override { return buddy_; }
    // Also places the arrows directly right of the buddy.
    HWND SetBuddyWnd(HWND buddy, int flag = 0) override;

    void OnInit(InitEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override { return OnMousePress(event); }
    int OnMouseRelease(MouseEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    std::u16string Describe() const override;  // its range, as "least most"

 private:
    RECT half(uint32_t region) const;
    void step();

    HWND buddy_ = nullptr;
    Range range_;
};

}  // namespace zn
