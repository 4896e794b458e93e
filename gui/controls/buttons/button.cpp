#include "gui/controls/buttons/button.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "gui/engine/input/ctrl_group.h"
#include "platform/text/format.h"

namespace zn {
namespace {

using namespace button_style;

constexpr uint32_t kWhole = 1;  // its one region
constexpr uint32_t kLeastStates = 2, kMostStates = 10;
constexpr int kDragDistance = 10;
constexpr int kIconInset = 10, kTextInset = 5, kFocusInset = 4;

constexpr LookIds kBody{IDDRI_BTN, IDDRI_BTN_HOVER, IDDRI_BTN_PRESSED, IDDRI_BTN_DISABLED};
constexpr LookIds kIcon{IDDRI_BTN_ICON, IDDRI_BTN_ICON_HOVER, IDDRI_BTN_ICON_PRESSED,
                        IDDRI_BTN_ICON_DISABLED};
constexpr LookIds kOverlay{IDDRI_BTN_DEF, IDDRI_BTN_DEF_HOVER, IDDRI_BTN_DEF_PRESSED,
                           IDDRI_BTN_DEF_DISABLED};
constexpr LookIds kInk{IDDRI_BTN_TCOLOR, IDDRI_BTN_HOVER_TCOLOR, IDDRI_BTN_PRESSED_TCOLOR,
                       IDDRI_BTN_DISABLED_TCOLOR};
// The ids of the further states follow these.
constexpr LookIds kMark{IDDRI_BTN_STATE0, IDDRI_BTN_STATE0_HOVER, IDDRI_BTN_STATE0_PRESSED,
                        IDDRI_BTN_STATE0_DISABLED};

}  // namespace

bool Button::Create(const char16_t* caption, uint32_t style, const RECT& rect, CWnd* parent,
                    uint32_t id) {
    return CWnd::Create(class_name(), caption, style, rect, parent, id);
}

void Button::OnPreInit(PreInitEvent* event) { event->create->style |= kPush | kVCenter; }

void Button::OnInit(InitEvent* event) {
    RegionCtrl::OnInit(event);
    regions_.AddRgn(kWhole, client());
}

void Button::OnSize(SizeEvent* event) {
    RegionCtrl::OnSize(event);
    regions_.SetRgn(kWhole, client());
}

uint32_t Button::GetCheck() const { return has_mark() ? check_ : !!regions_.IsPressed(kWhole, 1); }

void Button::SetCheck(uint32_t value) {
    const uint32_t before = GetCheck();
    if (has_mark()) {
        check_ = std::min(value, states_);
    } else {
        regions_.SetPressed(kWhole, value != 0);
    }
    if (GetCheck() != before) Redraw();
}

void Button::SetState(uint32_t count) {
    if (!IsStyle(kRadio)) states_ = std::clamp(count, kLeastStates, kMostStates);
}

Param Button::SetData(Param data) { return std::exchange(data_, data); }

void Button::SetDefault(int on) { ModifyStyle(on ? 0 : kDefault, on ? kDefault : 0); }

void Button::SetIconState(uint32_t state) {
    icon_state_ = state;
    Redraw(0, 0);
}

std::u16string Button::Describe() const {
    const uint32_t check = GetCheck();
    return check == 0 ? u"" : check == 1 ? u"checked" : format(u"state %u", check);
}

// The members of this button's group in their order; null for one that is no button.
std::vector<Button*> Button::group() const {
    const HWND panel = window_parent(m_hWnd);
    const CtrlGroup* const groups = zn::GetCtrlGroup(panel);
    if (!groups) return {};
    const int own = groups->GetGroup(GetWndId());
    std::vector<Button*> buttons;
    for (int n = 0; n < groups->GetGroupCtrlCount(own); ++n)
        buttons.push_back(
            dynamic_cast<Button*>(zn::GetWndItem(panel, groups->GetGroupCtrl(own, n), 1)));
    return buttons;
}

int Button::GetGroupCheck() const {
    const std::vector<Button*> buttons = group();
    const auto found = std::ranges::find_if(
        buttons, [](const Button* button) { return button && button->GetCheck() == 1; });
    return found == buttons.end() ? -1 : static_cast<int>(found - buttons.begin());
}

// Unchecks all other buttons of the group, not only the one that was chosen last, because SetCheck
// may have checked others.
void Button::SetGroupCheck() {
    CtrlGroup* const groups = zn::GetCtrlGroup(window_parent(m_hWnd));
    if (!groups) return;
    for (Button* other : group()) {
        if (other && other != this) other->SetCheck(0);
    }
    SetCheck(1);
    groups->SetGroupOldCtrl(groups->GetGroup(GetWndId()), GetWndId());
}

void Button::click() {
    if (IsStyle(kCheck)) {
        SetCheck((check_ + 1) % states_);
    } else if (!group().empty()) {
        SetGroupCheck();
    }
    SendCommand(BN_CLICKED);
}

int Button::OnMousePress(MouseEvent* event) {
    if (!listens_) return 0;
    SetFocus();
    if (!m_hWnd || !regions_.OnRgnMousePress(event)) return 0;
    pressed_at_ = event->point;
    SendCommand(BN_PUSHED);
    if (IsStyle(kDropDown)) OnMouseRelease(event);
    return 1;
}

int Button::OnMouseRelease(MouseEvent* event) {
    pressed_at_.reset();
    int clicked = 0;
    if (!regions_.OnRgnMouseRelease(event, &clicked)) return 0;
    if (clicked && listens_ && IsStyle(kPush) && !IsStyle(kDropDown)) click();
    return 1;
}

int Button::OnMouseDblClk(MouseEvent* event) {
    if (!listens_ || !regions_.OnRgnMouseDblClk(event)) return 0;
    pressed_at_ = event->point;
    SendCommand(BN_DOUBLECLICKED);
    return 1;
}

int Button::OnMouseMove(MouseEvent* event) {
    if (!(event->keys & MK_LBUTTON)) pressed_at_.reset();
    if (!listens_ || !RegionCtrl::OnMouseMove(event)) return 0;
    if (!pressed_at_) return 1;
    const POINT way = event->point - *pressed_at_;
    if (std::hypot(way.x, way.y) < kDragDistance) return 1;
    pressed_at_.reset();
    if (Notify(kButtonDragged, GetWndId(), data_) == 1 && m_hWnd) {
        regions_.StopCapture();
        Redraw();
    }
    return 1;
}

Look Button::look(const Drawing& drawing) const {
    const Look wanted = look_of(kWhole);
    const uint32_t hovered = has_mark() ? kMark.hover + check_ : kBody.hover;
    return wanted == Look::kHover && !drawing.IsExist(hovered, 0) ? Look::kNormal : wanted;
}

void Button::OnDraw(DrawEvent* event) {
    const Look now = look(or_empty(event->drawing));
    RECT text = *event->rect;
    text.left = has_mark() ? paint_mark(event, now) : paint_face(event, now);
    paint_caption(*event->dc, text, now);
}

// paint_mark and paint_face return where the room for the caption begins.
int Button::paint_mark(DrawEvent* event, Look look) {
    const Drawing& drawing = or_empty(event->drawing);
    const uint32_t mark = kMark[look] + check_;
    DrawBkgnd(event);
    drawing.DrawAt(mark, *event->dc, centred_at(0, *event->rect, drawing.GetHeight(mark)));
    return drawing.GetWidth(mark);
}

int Button::paint_face(DrawEvent* event, Look look) {
    const Drawing& drawing = or_empty(event->drawing);
    const RECT& all = *event->rect;
    DrawBkgnd(event, kBody[look]);
    if (IsDefault()) drawing.Draw(kOverlay[look], *event->dc, all);

    const uint32_t of_state = kMark[look] + icon_state_;
    const uint32_t icon = drawing.IsExist(of_state) ? of_state : kIcon[look];
    const int width = drawing.GetWidth(icon);
    const bool beside_text = IsStyle(kHorzIconText) && width > 0;
    const int left = all.left + (beside_text ? kIconInset : (width_of(all) - width) / 2);
    paint_icon(*event->dc, drawing, icon, centred_at(left, all, drawing.GetHeight(icon)), look);

    if (marks_focus()) event->dc->DrawFocusRect(CRect(inflated(all, -kFocusInset, -kFocusInset)));
    return beside_text ? left + width : all.left;
}

void Button::paint_caption(HDC dc, RECT rect, Look look) {
    uint32_t format = DT_SINGLELINE | DT_END_ELLIPSIS | (IsStyle(kBottom) ? DT_BOTTOM : DT_VCENTER);
    if (IsStyle(kCenter)) {
        format |= DT_CENTER;
    } else if (IsStyle(kRight)) {
        format |= DT_RIGHT;
        rect.right -= kTextInset;
    } else {
        rect.left += kTextInset;
    }
    const std::u16string caption = GetWindowText();
    const HFONT font = GetFontFromId();
    paint_text(dc, font, GetColorFromId(kInk[look]), caption, rect, format);

    if (!has_mark() || !marks_focus()) return;
    const SIZE size{text_width(font, caption), font_metrics(font).tmHeight};
    const RECT around_text = inflated(CRect(centred_at(rect.left, rect, size.cy), size), 2, 1);
    DrawFocusRect(dc, CRect(caption.empty() ? client() : intersection(around_text, client())));
}

}  // namespace zn
