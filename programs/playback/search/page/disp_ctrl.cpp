#include "programs/playback/search/page/disp_ctrl.h"

#include "app/panels/status/app_sts.h"
#include "client/media/display/display.h"

namespace zn {

bool QryDispCtrl::has_display() const { return GetAppSts()->IsQryMode(); }

bool QryDispCtrl::has_picture() {
    SIZE size{};
    display().GetImgSize(0, size);
    return size.cx > 0 && size.cy > 0;
}

void QryDispCtrl::ZoomIn(POINT at) {
    if (has_picture()) ZoomCtrl::ZoomIn(at);
}

// A picture that would no longer cover its view is fitted to the control.
void QryDispCtrl::ZoomOut(POINT at) {
    if (!has_picture()) return;
    const Zoom::Scene before = scene();
    zoom_.zoom_out(before, at);
    const auto [x, y] = zoom_.scale();
    const SIZE zoomed{static_cast<int>(before.picture.cx * double{x}),
                      static_cast<int>(before.picture.cy * double{y})};
    const SIZE view{width_of(before.shown), height_of(before.shown)};
    const bool covers = zoomed.cx >= view.cx && zoomed.cy >= view.cy;
    covers && (zoomed == view || (x > 1 && y > 1)) ? apply() : FitToControl();
}

// Does nothing for a sequence: the zoom is for a picture that is shown alone.
void QryDispCtrl::onIdleUpdUI() {
    if (!GetAppSts()->IsQrySeqMode()) ZoomCtrl::onIdleUpdUI();
}

int QryDispCtrl::OnCursor(CursorEvent* event) {
    if (GetAppSts()->IsQrySeqMode() || GetAppSts()->IsQryObjSet()) return 1;
    return ZoomCtrl::OnCursor(event);
}

}  // namespace zn
