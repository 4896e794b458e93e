#include "gui/engine/panels/panel.h"

#include <algorithm>

#include "gui/engine/engine.h"
#include "gui/engine/layout/rsz_rule.h"
#include "gui/engine/panels/scrl_panel.h"
#include "gui/res/elements/windows.h"
#include "platform/desktop/input/last_press.h"

namespace zn {
namespace {

// In OnInit the panel is still hidden, and cannot pass the focus on. This timer does so soon
// afterwards, if the panel is visible by then.
constexpr uint32_t kFirstFocusTimer = 356;

bool is_push_button(HWND window) {
    return GetWndType(window) == kCtrlButton &&
           !IsStyle(window, button_style::kCheck | button_style::kRadio);
}

// Whether Tab can stop at the control. The others only show something, or are parts of a field.
bool takes_keys(const ResControl& control) {
    constexpr uint32_t kNone[] = {kCtrlLabel,  kCtrlPicture,   kCtrlProgress,  kCtrlSpin,
                                  kCtrlHeader, kCtrlScrollBar, kCtrlStatusBar, kCtrlClock,
                                  kCtrlPie,    kCtrlSts,       kCtrlSlice};
    return !std::ranges::count(kNone, control.GetCtrlType());
}

// Scrolls the panels around a window so that it is seen.
void reveal(HWND window) {
    for (HWND around = window_parent(window); around; around = window_parent(around)) {
        if (auto* const panel = dynamic_cast<ScrlPanel*>(CWnd::FromHandle(around)))
            panel->Reveal(window);
    }
}

}  // namespace

DLGTEMPLATE Panel::dialog_template() const {
    if (popup_) return {WS_POPUP | WS_SYSMENU};
    return {WS_CHILD | WS_SYSMENU, WS_EX_CONTROLPARENT};
}

int Panel::Create(CWnd* parent, ControlId id) {
    id_ = id.number();
    return CreateIndirect(dialog_template(), parent);
}

int Panel::DoModalOver(CWnd* owner) {
    InitModalIndirect({WS_POPUP | WS_SYSMENU}, owner);
    popup_ = true;
    return CDialog::DoModal();
}

void Panel::SetWndId(uint32_t id) {
    id_ = id;
    SetDlgCtrlID(id);
}

void Panel::SetResizing(int on) {
    if (IsStyle(WS_POPUP)) change_style_bits(m_hWnd, WS_THICKFRAME, on ? WS_THICKFRAME : 0);
}

void Panel::OnInit(InitEvent* event) {
    SetDlgCtrlID(id_ ? id_ : GetWndId());
    PanelSkinEngine::OnInit(event);
    if (!tab_order_.empty()) StartTimer(kFirstFocusTimer, 0);
}

void Panel::LoadSkin() {
    PanelSkinEngine::LoadSkin();
    const ResPanel* const element = panel_element();
    if (!element) return;
    add_tab_orders(*element);
    for (const ResGroupBox* box : element->GetChildGroupBoxList()) {
        if (box->GetId() &&
            AddGroupBox(box->GetId(), nullptr, box->GetRszRule(),
                        MakeDrawing(box->GetDrId(), kDrawGroupBox), LoadFont(box->GetFontId())))
            find_group_box(box->GetId())->caption_id = box->GetCaption();
    }
}

// A taborder that names no controls stands for all that take keys, in the order of the file.
void Panel::add_tab_orders(const ResPanel& element) {
    for (const ResTabOrder* order : element.GetChildTabOrderList()) {
        if (!order->GetId()) continue;
        const std::vector<std::u16string> names = order->GetRefId();
        for (const std::u16string& name : names) AddTabOrder(name.c_str());
        if (!names.empty()) continue;
        for (const ResControl* control : element.GetChildCtrlList()) {
            if (takes_keys(*control)) AddTabOrder(control->GetId());
        }
    }
}

// Clears the Tab order and the group boxes, because the object may get another window, which loads
// them again.
void Panel::OnRelease(ReleaseEvent* event) {
    tab_order_.clear();
    group_boxes_.clear();
    PanelSkinEngine::OnRelease(event);
}

bool Panel::OnInitDialog() {
    if (!IsStyle(WS_POPUP)) return true;
    SIZE least{}, most{};
    GetMinMaxSize(&least, &most);
    SIZE size = CRect(window_rect(m_hWnd)).Size();
    if (size.cx < least.cx && size.cy < least.cy) size = least;
    if (most.cx > 0 && most.cy > 0 && size.cx > most.cx && size.cy > most.cy) size = most;
    MoveWindow({0, 0, size.cx, size.cy}, false);
    CenterWindow();
    if (tab_order_.empty()) return true;
    FocusEnd(false);
    return false;
}

void Panel::PostNcDestroy() {
    if (!popup_ && auto_delete_) delete this;
}

// Leaves the painting for later, when the panels around this one have their sizes, too.
void Panel::OnSize(SizeEvent* event) {
    PanelSkinEngine::OnSize(event);
    Redraw(1, 0);
}

void Panel::OnDraw(DrawEvent* event) {
    DrawBkgnd(event);
    if (!GetRszRule()) return;
    const RECT area = GetRszRule()->less_offset({event->rect->right, event->rect->bottom});
    for (const auto& [id, box] : group_boxes_) {
        box.draw(*event->dc, area, GetFontFromId(),
                 GetColorFromId(IDDRI_PNL_GRPBOX_TCOLOR, box.drawing.get()));
    }
}

int Panel::OnCommand(CmdEvent* event) {
    if (!forwards_commands_ || !GetParent()) return 0;
    SendParentCmd(event);
    return 1;
}

void Panel::OnCapClose() {
    if (!notify_) return OnCancel();
    zn::PostMsg(notify_, kMsgPanelClose, GetDlgCtrlID());
}

// ---- The focus

int Panel::InsertTabOrder(int index, ControlId id) {
    const int count = tab_order_.size();
    if (index < -1 || (index > 0 && index >= count)) return -1;
    if (index == -1) index = count;
    tab_order_.insert(tab_order_.begin() + index, id.number());
    return index;
}

int Panel::RemTabOrder(int index) {
    if (index < 0 || index >= std::ssize(tab_order_)) return 0;
    tab_order_.erase(tab_order_.begin() + index);
    return 1;
}

// Gives the focus to the next stop, from `index` on, that can take keys now.
bool Panel::focus_stop_from(int index, int step) {
    for (; index >= 0 && index < std::ssize(tab_order_); index += step) {
        CWnd* const stop = GetWndItem(tab_order_[index]);
        if ((window_style(handle_of(stop)) & (WS_VISIBLE | WS_DISABLED)) != WS_VISIBLE) continue;
        auto* const panel = dynamic_cast<Panel*>(stop);
        if (panel && panel->FocusEnd(step < 0)) return true;
        if (panel) continue;
        last_stop_ = tab_order_[index];
        if (keys_lead()) reveal(stop->m_hWnd);
        set_focus(stop->m_hWnd);  // the control that loses the focus may destroy this panel
        return true;
    }
    return false;
}

bool Panel::FocusEnd(bool last) {
    return last ? focus_stop_from(static_cast<int>(tab_order_.size()) - 1, -1)
                : focus_stop_from(0, 1);
}

bool Panel::FocusPast(HWND inside, bool backwards) {
    // The panel itself gets the key when the control that had the focus was disabled, perhaps by a
    // click on that control. Tab then goes on from there.
    const auto here = std::ranges::find_if(tab_order_, [&](uint32_t stop) {
        return inside == m_hWnd ? stop == last_stop_
                                : holds_window(handle_of(GetWndItem(stop)), inside);
    });
    const int step = backwards ? -1 : 1;
    if (here == tab_order_.end() ? FocusEnd(backwards)
                                 : focus_stop_from(here - tab_order_.begin() + step, step))
        return true;
    auto* const around = popup_ ? nullptr : dynamic_cast<PopupSkinEngine*>(GetParent());
    return (around && around->FocusPast(m_hWnd, backwards)) || FocusEnd(backwards);
}

int Panel::OnTimer(TimerEvent* event) {
    if (event->id != kFirstFocusTimer) return 0;
    StopTimer(kFirstFocusTimer);
    return TakeFirstFocus(), 1;
}

void Panel::TakeFirstFocus() {
    // Leaves the focus to a control that the user or the panel has chosen meanwhile, and to tabs
    // through which the user goes with the arrow keys.
    const HWND focus = focus_window();
    const bool goes_along_tabs = keys_lead() && zn::GetWndType(focus) == kCtrlTab;
    if (!IsWindowVisible() || !takes_input(m_hWnd) || goes_along_tabs ||
        (focus != m_hWnd && holds_window(m_hWnd, focus)))
        return;
    const auto last = std::ranges::find(tab_order_, last_stop_);
    if (last == tab_order_.end() || !focus_stop_from(last - tab_order_.begin(), 1)) FocusEnd(false);
}

int Panel::OnMousePress(MouseEvent* event) {
    if (PanelSkinEngine::OnMousePress(event)) return 1;
    SetFocus();
    FocusEnd(false);
    return 0;
}

int Panel::OnKeyPress(KeyEvent* event) {
    // A control may want keys for itself, as a combo box with an open list wants Enter and Escape.
    if (send_message(event->window, WM_GETDLGCODE, event->key, 0) & DLGC_WANTALLKEYS) return 0;
    if (event->key == VK_TAB && !tab_order_.empty())
        return FocusPast(event->window, is_key_down(VK_SHIFT)), 1;
    // Enter presses the button that has the focus: a user who has gone to "No" does not mean OK.
    if (event->key == VK_RETURN && is_push_button(event->window) &&
        std::ranges::count(tab_order_, window_id(event->window))) {
        SendMsg(WM_COMMAND, make_param(window_id(event->window), BN_CLICKED),
                as_param(event->window));
        return 1;
    }
    const bool keeps =
        event->key == VK_TAB || (!popup_ && (event->key == VK_RETURN || event->key == VK_ESCAPE));
    return PanelSkinEngine::OnKeyPress(event) || keeps;
}

// ---- Group boxes

GroupBox* Panel::find_group_box(ControlId id) {
    const auto found = group_boxes_.find(id.number());
    return found == group_boxes_.end() ? nullptr : &found->second;
}

int Panel::AddGroupBox(ControlId id, const char16_t* caption, const RcRule& rule, Drawing* drawing,
                       HFONT font, GroupBoxAlign align) {
    DrawingUse use = use_drawing(drawing);
    if (!use || find_group_box(id)) return DeleteObject(font), 0;
    GroupBox& box = group_boxes_[id.number()];
    box.rule = rule;
    box.align = align;
    box.drawing = std::move(use);
    box.font.Attach(font);
    return SetGroupBoxText(id, caption);
}

int Panel::SetGroupBoxText(ControlId id, const char16_t* caption) {
    GroupBox* const box = find_group_box(id);
    if (!box) return 0;
    box->caption = caption ? caption : u"";
    box->caption_id = nullptr;
    return Redraw(1, 0), 1;
}

int Panel::SetGroupBoxRect(ControlId id, const RcRule& rule) {
    GroupBox* const box = find_group_box(id);
    if (!box) return 0;
    box->rule = rule;
    return Redraw(1, 0), 1;
}

int Panel::RemGroupBox(ControlId id) {
    Redraw(1, 0);
    return group_boxes_.erase(id.number());
}

}  // namespace zn
