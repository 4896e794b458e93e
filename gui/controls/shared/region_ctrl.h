// The base of controls with parts that behave like buttons, called regions. It keeps track of the
// region under the mouse, and makes the space bar a left click on the control's top left corner.
#pragma once

#include "gui/controls/shared/painting.h"
#include "gui/engine/input/rgn_capture.h"

namespace zn {

class RegionCtrl : public DrawnCtrl {
 public:
    void OnInit(InitEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    void OnCaptureChanged(CaptureChangedEvent* event) override;
    void OnCancelMode(CancelModeEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnKeyRelease(KeyEvent* event) override;
    void OnFocusOut(FocusEvent* event) override;

 protected:
    using DrawnCtrl::DrawnCtrl;

    Look look_of(uint32_t region) const;

    RgnCapture regions_;

 private:
    bool space_down_ = false;
};

}  // namespace zn
