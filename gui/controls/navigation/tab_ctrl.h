// One row of tabs, without pages. Tab n shows IDDRI_TAB_ICONnn where the skin has it.
#pragma once

#include "gui/controls/shared/painting.h"

namespace zn {

// An NMCTRL with the index of the tab that the user has gone to.
constexpr int32_t kTabChanged = -98;

class TabCtrl : public DrawnCtrl {
 public:
    TabCtrl() : DrawnCtrl(kCtrlTab, u"TabCtrl") {}

    // Inserts a tab, at the end when no tab has this index. Returns its index, and selects nothing.
    int AddItem(int index, const char16_t* text, int /*image*/ = 0);
    void RemAllItem();
    int GetCurSel() const { return selected_; }
    void SetCurSel(int index);  // selects none when no tab has this index

    void OnDraw(DrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override { return OnMousePress(event); }
    int OnMouseMove(MouseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    void OnFocusIn(FocusEvent*) override { Invalidate(false); }
    void OnFocusOut(FocusEvent*) override { Invalidate(false); }
    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;
    std::u16string Describe() const override;  // a line for each tab, "*" before the selected

 private:
    int count() const { return static_cast<int>(texts_.size()); }
    int icon_room(int index) const;
    int content_width(int index) const;
    std::vector<RECT> layout() const;
    int tab_at(POINT point) const;
    void hover(int index);
    void choose(int index);
    void paint_tab(HDC dc, const Drawing& drawing, int index, const RECT& rect) const;

    std::vector<std::u16string> texts_;
    int selected_ = -1, hovered_ = -1;
};

}  // namespace zn
