// A panel whose content is larger than its window.
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

class ScrlPanel : public Panel {
 public:
    explicit ScrlPanel(int popup = 0) : Panel(popup) {}

    // The size of the content; with 0 it does not scroll that way.
    void SetScrlRect(int width, int height);

    void OnSize(SizeEvent* event) override;
    void OnHorzScrl(ScrlEvent* event) override;
    void OnVertScrl(ScrlEvent* event) override;

 private:
    POINT scroll_position() const;
    void scroll(int bar, const ScrlEvent& event);
    void fit_bars();
    void follow_bars();

    SIZE content_{};
};

}  // namespace zn
