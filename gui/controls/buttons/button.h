// Push button, check box, radio button and drop-down button: its style says which. A push button in
// a control group of its panel stays down until another of the group is clicked.
#pragma once

#include <optional>

#include "gui/controls/shared/region_ctrl.h"

namespace zn {

// Notifications by WM_COMMAND, in addition to BN_CLICKED. A drop-down button sends no BN_CLICKED.
constexpr uint32_t BN_PUSHED = 2;
constexpr uint32_t BN_DOUBLECLICKED = 5;

// Tells that the user has begun to drag the button: an NMCTRL with the button's id and its data. If
// the parent answers 1, the press is over and doesn't become a click.
constexpr int32_t kButtonDragged = -99;

class Button : public RegionCtrl {
 public:
    Button() : RegionCtrl(kCtrlButton, u"Button") {}
    virtual bool Create(const char16_t* caption, uint32_t style, const RECT& rect, CWnd* parent,
                        uint32_t id);

    // The state of a check box or radio button; of any other, whether it stays down.
    uint32_t GetCheck() const;
    void SetCheck(uint32_t value);
    // How many states the clicks on a check box run through: 2 to 10.
    uint32_t GetState() const { return states_; }
    void SetState(uint32_t count);

    // The place in its group of the first checked button, or -1.
    int GetGroupCheck() const;
    // Checks this button as a click would, but sends no command.
    void SetGroupCheck();

    Param GetData() const { return data_; }
    Param SetData(Param data);  // returns the previous data
    int IsDefault() const { return IsStyle(button_style::kDefault); }
    void SetDefault(int on);
    // After EnableButton(0) the button ignores the user, but looks as always.
    int IsEnableButton() const { return listens_; }
    void EnableButton(int on) { listens_ = on; }
    // Shows the item IDDRI_BTN_STATE0 + state as its icon, where the drawing has that.
    void SetIconState(uint32_t state);

    void OnPreInit(PreInitEvent* event) override;
    void OnInit(InitEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override;
    void OnFocusIn(FocusEvent*) override { Redraw(0, 0); }
    void OnSetText(SetTextEvent*) override { Redraw(0, 0); }
    std::u16string Describe() const override;  // "", "checked", or "state 2" and up

 private:
    bool has_mark() const { return IsStyle(button_style::kCheck | button_style::kRadio); }
    std::vector<Button*> group() const;
    void click();
    Look look(const Drawing& drawing) const;
    int paint_mark(DrawEvent* event, Look look);
    int paint_face(DrawEvent* event, Look look);
    void paint_caption(HDC dc, RECT rect, Look look);
    bool marks_focus() const { return IsStyle(button_style::kFocus) && shows_focus(m_hWnd); }

    uint32_t check_ = 0, states_ = 2, icon_state_ = 0;
    Param data_ = 0;
    std::optional<POINT> pressed_at_;  // while a drag may still begin
    bool listens_ = true;
};

}  // namespace zn
