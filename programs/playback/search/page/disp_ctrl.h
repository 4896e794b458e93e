// IDC_QRY_DISP: where the display draws while the search page is shown. The zoom tools work on its
// first position, and there is no full view.
#pragma once

#include "programs/playback/display/zoom_ctrl.h"

namespace zn {

class QryDispCtrl : public ZoomCtrl {
 public:
    void onIdleUpdUI() override;
    int OnCursor(CursorEvent* event) override;

 protected:
    bool has_display() const override;
    int zoomed_position() const override { return 0; }
    void ZoomIn(POINT at) override;
    void ZoomOut(POINT at) override;

 private:
    static bool has_picture();
};

}  // namespace zn
