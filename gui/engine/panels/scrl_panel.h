// A panel whose content is larger than its window.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class ScrlPanel : public Panel {
 public:
    explicit ScrlPanel(int popup = 0) : Panel(popup) {}

    // The size of the content; with 0 the panel does not scroll that way. The vertical bar may
    // cover the last `empty_right` pixels of the content's width, because nothing lies there.
    void SetScrlRect(int width, int height, int empty_right = 0);
    // Scrolls up or down just far enough to show that window inside the panel.
    void Reveal(HWND inside);

    void OnSize(SizeEvent* event) override;
    void OnHorzScrl(ScrlEvent* event) override;
    void OnVertScrl(ScrlEvent* event) override;
    int OnMouseWheel(MouseWheelEvent* event) override;

 private:
    POINT scroll_position() const;
    void scroll(int bar, const ScrlEvent& event);
    void scroll_to(int bar, int position);
    void fit_bars();
    void follow_bars();

    SIZE content_{};
    int empty_right_ = 0;
};

}  // namespace zn
