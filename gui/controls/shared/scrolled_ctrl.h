// The base of controls whose rows scroll up and down, by the bar and by the wheel.
#pragma once

#include "gui/engine/engine.h"

namespace zn {

class ScrolledCtrl : public DrawnCtrl {
 public:
    void OnInit(InitEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnVertScrl(ScrlEvent* event) override;
    int OnMouseWheel(MouseWheelEvent* event) override;

 protected:
    using DrawnCtrl::DrawnCtrl;

    // In pixels. The view is the part of the client area's height that moves.
    virtual int content_height() const = 0;
    virtual int line_height() const = 0;
    virtual int view_height() const { return client().bottom; }
    // Called when the scroll position, the control's size or its content has changed.
    virtual void scroll_event() { Invalidate(false); }

    int scrolled() const { return scrolled_; }
    void scroll_to(int position);
    void reveal(int top, int bottom);  // scrolls to this part of the content
    void content_changed();

 private:
    int scrolled_ = 0;
};

}  // namespace zn
