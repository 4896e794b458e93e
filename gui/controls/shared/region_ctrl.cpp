#include "gui/controls/shared/region_ctrl.h"

#include <utility>

namespace zn {

// Sets the owner first, because the skin may bring regions along.
void RegionCtrl::OnInit(InitEvent* event) {
    regions_.SetOwner(this);
    DrawnCtrl::OnInit(event);
}

Look RegionCtrl::look_of(uint32_t region) const {
    if (!looks_enabled(m_hWnd) || regions_.IsDisabled(region)) return Look::kDisabled;
    if (regions_.IsPressed(region, 1) || regions_.IsPressedHover(region)) return Look::kPressed;
    return regions_.IsHover(region) ? Look::kHover : Look::kNormal;
}

int RegionCtrl::OnMouseMove(MouseEvent* event) {
    return !space_down_ && regions_.OnRgnMouseMove(event);
}

void RegionCtrl::OnCaptureChanged(CaptureChangedEvent* event) {
    regions_.OnRgnCaptureChanged(event);
}

void RegionCtrl::OnCancelMode(CancelModeEvent* event) { regions_.OnRgnCancelMode(event); }

int RegionCtrl::OnKeyPress(KeyEvent* event) {
    if (event->key != VK_SPACE) return DrawnCtrl::OnKeyPress(event);
    MouseEvent press{MK_LBUTTON, {}};
    if (!std::exchange(space_down_, true)) OnMousePress(&press);
    return 1;
}

int RegionCtrl::OnKeyRelease(KeyEvent* event) {
    if (event->key != VK_SPACE || !std::exchange(space_down_, false)) return 0;
    MouseEvent release{MK_LBUTTON, {}};
    OnMouseRelease(&release);
    return 1;
}

// Ends a press by the space bar, because its release will go to another window.
void RegionCtrl::OnFocusOut(FocusEvent*) {
    if (std::exchange(space_down_, false)) regions_.StopCapture();
    Redraw(0, 0);
}

}  // namespace zn
