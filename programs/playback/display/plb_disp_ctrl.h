// IDC_DISP, the picture of the playback page. A click on a view lists its events, a double click
// shows it alone, where it can be zoomed, and a recorder that is dropped on it becomes the current
// one.
#pragma once

#include "gui/engine/exchange/clip.h"
#include "media/base/models.h"
#include "programs/playback/display/zoom_ctrl.h"

namespace zn {

class PlbDispCtrl : public ZoomCtrl {
 public:
    void OnInit(InitEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override;
    uint32_t OnDragEnter(HDRAG, uint32_t, CPoint) override { return DROPEFFECT_COPY; }
    uint32_t OnDragOver(HDRAG, uint32_t, CPoint) override { return DROPEFFECT_LINK; }
    void OnDrop(HDRAG drag, uint32_t, uint32_t, CPoint) override;
    int OnTimer(TimerEvent* event) override;

 private:
    bool has_display() const override;
    int zoomed_position() const override;
    int position_at(POINT point) const;

    ipkey dropped_;  // the recorder that is to be shown when the drag has ended
};

}  // namespace zn
