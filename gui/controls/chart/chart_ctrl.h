// The base of the controls that show a picture of their data: calendars, schedules, bars, grids.
// It gives them what they all do alike: dragging, text, and the look when disabled.
#pragma once

#include "gui/controls/chart/model.h"
#include "gui/controls/shared/painting.h"
#include "gui/controls/shared/scrolled_ctrl.h"

namespace zn {

struct ImgDeleter {
    void operator()(HIMG image) const { DestroyImg(image); }
};
using OwnedImg = std::unique_ptr<Image, ImgDeleter>;

class ChartCtrl : public ScrolledCtrl {
 public:
    void OnPreInit(PreInitEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    void OnEnable(EnableEvent* event) override;
    // The second of two quick clicks counts like any other.
    int OnMouseDblClk(MouseEvent* event) override { return OnMousePress(event); }
    void OnCaptureChanged(CaptureChangedEvent* event) override;
    void OnFocusIn(FocusEvent*) override { repaint(); }
    void OnFocusOut(FocusEvent*) override { repaint(); }

 protected:
    using ScrolledCtrl::ScrolledCtrl;

    static constexpr uint32_t kCentredLine = kOneLine | DT_CENTER;
    static constexpr int kBandOpacity = 102;  // of a selection that lies over its data

    // Paints the data over the background.
    virtual void paint(HDC dc, const Drawing& drawing) = 0;
    // Called after each change of size.
    virtual void lay_out() {}
    int content_height() const override { return 0; }
    int line_height() const override { return 10; }
    // Called when the capture was lost before the button was released.
    virtual void drag_lost() {}

    // Has the control painted soon, not at once, because owners fill these controls item by item.
    void repaint() { Invalidate(false); }
    void draw_text(HDC dc, const std::u16string& text, const RECT& rect, uint32_t colour_id,
                   uint32_t font_id = 0, uint32_t format = kCentredLine) const;

    // Marks the cells that the arrow keys have reached, while the user works with the keys.
    void paint_focus(HDC dc, const RECT& cells) const;

    void begin_drag();
    bool is_dragging() const { return dragging_; }
    bool end_drag();  // false when there was none

 private:
    bool dragging_ = false;
};

}  // namespace zn
