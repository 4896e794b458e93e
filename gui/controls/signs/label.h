// A text that the user only reads.
#pragma once

#include "gui/engine/engine.h"

namespace zn {

constexpr int32_t kLabelDblClicked = -99;  // by WM_NOTIFY

class Label : public DrawnCtrl {
 public:
    Label() : DrawnCtrl(kCtrlLabel, u"Label") {}
    virtual bool Create(const char16_t* caption, uint32_t style, const RECT& rect, CWnd* parent,
                        uint32_t id);

    // The free room around the text, as widths on the four sides.
    void GetMargin(RECT& margin) const { margin = margin_; }
    void SetMargin(const RECT& margin);
    void SetMargin(int left, int top, int right, int bottom) {
        SetMargin({left, top, right, bottom});
    }
    // The text colour of the label's drawing, and so of all labels that share the drawing. 0 when
    // it has none.
    int GetTextColor(COLORREF& colour) const;
    int SetTextColor(COLORREF colour);

    void OnPreInit(PreInitEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override;
    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;

 private:
    uint32_t text_format(const std::u16string& text, int height) const;

    RECT margin_{};
};

}  // namespace zn
