// Asks for a colour: one of 24, or any by its red, green and blue.
//
//     ColourPanel panel(u"IDS_CRS_COLOUR", type.uRGB);
//     if (panel.DoModal() == IDOK) type.uRGB = panel.colour();
#pragma once

#include "app/common/shared/panel_basics.h"

namespace zn {

class ColourPanel : public OkCancelPanel {
 public:
    ColourPanel(const char16_t* title_id, COLORREF colour);

    COLORREF colour() const { return colour_; }

    void OnInit(InitEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    int OnCommand(CmdEvent* event) override;

 private:
    void show();
    void read();

    const char16_t* const title_id_;
    COLORREF colour_;
    bool showing_ = false;
};

}  // namespace zn
