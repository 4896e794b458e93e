// The window into which the display paints, and the workspace that holds it. A click selects a
// view, a double click enlarges it, and views and cameras can be dragged onto views.
#pragma once

#include <optional>

#include "gui/controls/signs/picture.h"
#include "gui/engine/panels/panel.h"

namespace zn {

class LiveFrame;

class LiveDispCtrl : public Picture {
 public:
    explicit LiveDispCtrl(LiveFrame& frame) : frame_(frame) {}

    void OnInit(InitEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override;
    uint32_t OnDragEnter(HDRAG drag, uint32_t keys, CPoint at) override;
    uint32_t OnDragOver(HDRAG drag, uint32_t keys, CPoint at) override;
    void OnDrop(HDRAG drag, uint32_t keys, uint32_t effect, CPoint at) override;

    // One line for each view on the screen: the number of its camera, from 1, or "-", and words for
    // its state. Just "logo" while the logo takes the place of all pictures.
    std::u16string Describe() const override;

 private:
    struct Press {
        POINT at;
        int position;
    };

    LiveFrame& frame_;
    std::optional<Press> press_;  // while it may become a drag
};

class LiveDispPanel : public Panel {
 public:
    void OnSize(SizeEvent* event) override;
    void OnMove(MoveEvent* event) override;
};

LiveDispCtrl* GetDispCtrl();  // null when the frame has none

}  // namespace zn
