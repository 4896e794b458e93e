#include "platform/desktop/controls/lists/combo_box.h"

#include <algorithm>
#include <utility>

#include "platform/desktop/controls/lists/drop_list.h"
#include "platform/desktop/tree/monitors.h"
#include "platform/drawing/drawing.h"

namespace platform {
namespace {

constexpr uint32_t kKindBits = 0x3;
constexpr uint32_t kEditId = 1001;
constexpr int kFieldHeight = 22;
constexpr int kButtonWidth = 18;
constexpr int kInset = 3;  // of the field that can be edited
constexpr int kMostRows = 20;

}  // namespace

CComboBox::CComboBox() : NativeControl(u"ComboBox"), list_(std::make_unique<DropList>(*this)) {}

// Destroys the window first. Otherwise its field and its list would tell their end to a box that is
// half gone.
CComboBox::~CComboBox() { CWnd::DestroyWindow(); }

int CComboBox::GetCount() const { return list_->GetCount(); }
std::u16string CComboBox::GetLBText(int index) const { return list_->GetText(index); }
Param CComboBox::GetItemData(int index) const { return list_->GetItemData(index); }
int CComboBox::SetItemData(int index, Param data) { return list_->SetItemData(index, data); }

int CComboBox::AddString(const std::u16string& text) {
    return note_insertion(list_->AddString(text));
}

int CComboBox::InsertString(int index, const std::u16string& text) {
    return note_insertion(list_->InsertString(index, text));
}

int CComboBox::note_insertion(int index) {
    if (index >= 0 && selected_ >= index) ++selected_;
    return index;
}

int CComboBox::DeleteString(int index) {
    const int left = list_->DeleteString(index);
    if (left == CB_ERR || selected_ < index) return left;
    selected_ = selected_ == index ? -1 : selected_ - 1;
    if (selected_ < 0 && !edit_.m_hWnd) show_text(u"");
    return left;
}

void CComboBox::ResetContent() {
    list_->ResetContent();
    SetCurSel(-1);
}

int CComboBox::SetCurSel(int index) {
    selected_ = list_->SetCurSel(index);
    show_text(GetLBText(selected_));
    return selected_;
}

void CComboBox::show_text(const std::u16string& text) {
    CWnd::DefWindowProc(WM_SETTEXT, 0, as_param(text.c_str()));
    sets_text_ = true;
    edit_.SetWindowText(text);
    sets_text_ = false;
    Invalidate(false);
}

void CComboBox::take_typed_text() {
    if (sets_text_) return;
    selected_ = list_->SetCurSel(-1);
    CWnd::DefWindowProc(WM_SETTEXT, 0, as_param(edit_.GetWindowText().c_str()));
    tell_parent(CBN_EDITCHANGE);
}

std::u16string CComboBox::Describe() const {
    std::u16string lines;
    for (int i = 0; i < GetCount(); ++i)
        lines += (i == selected_ ? u"*" : u"") + GetLBText(i) + u'\n';
    return lines;
}

Param CComboBox::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    switch (message) {
        case WM_CREATE:
            if ((GetStyle() & kKindBits) == CBS_DROPDOWN) {
                const uint32_t letters = has_style(CBS_UPPERCASE)   ? ES_UPPERCASE
                                         : has_style(CBS_LOWERCASE) ? ES_LOWERCASE
                                                                    : 0;
                edit_.Create(WS_VISIBLE | ES_AUTOHSCROLL | letters, {}, this, kEditId);
            }
            break;
        case WM_DESTROY:
            dropped_ = false;
            list_->DestroyWindow();
            break;
        case WM_SETTEXT:
            if (edit_.m_hWnd) show_text(lParam ? reinterpret_cast<const char16_t*>(lParam) : u"");
            return edit_.m_hWnd != nullptr;
        case WM_SETFONT:
            list_->forget_item_height();
            edit_.SendMessage(message, wParam, lParam);
            break;
        case WM_ENABLE:
            edit_.EnableWindow(wParam);
            break;
        case WM_COMMAND:
            if (window_of(lParam) == edit_.m_hWnd && high_word(wParam) == EN_CHANGE)
                take_typed_text();
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            if (holds_focus() || take_focus()) ShowDropDown(!dropped_);
            return 0;
        case WM_SYSKEYDOWN:
            if (wParam != VK_DOWN && wParam != VK_UP) break;
            key_event(VK_F4);
            return 0;
        case WM_MOUSEWHEEL:
            // Only with the focus: a wheel that scrolls a page must not change a setting that
            // passes below the mouse.
            if (!holds_focus()) break;
            key_event(static_cast<int16_t>(high_word(wParam)) > 0 ? VK_UP : VK_DOWN);
            return 0;
    }
    return NativeControl::DefWindowProc(message, wParam, lParam);
}

Param CComboBox::Field::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    const bool of_key =
        message == WM_KEYDOWN || message == WM_SYSKEYDOWN || message == WM_GETDLGCODE;
    if (of_key && box_.is_list_key(wParam)) return box_.DefWindowProc(message, wParam, lParam);
    const Param answer = CEdit::DefWindowProc(message, wParam, lParam);
    if ((message == WM_SETFOCUS && window_of(wParam) != box_.m_hWnd) || message == WM_KILLFOCUS) {
        box_.focus_event(message == WM_SETFOCUS, window_of(wParam));
    }
    return answer;
}

// Only a box with WS_BORDER needs padding here, because it has no skin. The border that a skin
// paints includes the padding.
int CComboBox::button_width() const {
    return kButtonWidth + (has_style(WS_BORDER) ? kTextPadding : 0);
}

void CComboBox::layout_event() {
    const RECT inner = client();
    if (inner.bottom > 2 * kFieldHeight) {
        const RECT outer = window_rect(m_hWnd);
        SetWindowPos(nullptr, 0, 0, width_of(outer), height_of(outer) - inner.bottom + kFieldHeight,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    const int button = button_width();
    const int left = has_style(WS_BORDER) ? kTextPadding - 2 : kInset;
    edit_.MoveWindow({left, kInset, std::max(left, client().right - button),
                      std::max(kInset, client().bottom - kInset)});
}

void CComboBox::paint_event(HDC dc) {
    const RECT all = client();
    const int button = button_width();
    fill_rect(dc, all, ask_colours(WM_CTLCOLOREDIT, dc, look::kWindow));
    if (!edit_.m_hWnd)
        list_->paint_item(dc, selected_, {0, 0, all.right - button, all.bottom}, ODS_COMBOBOXEDIT);
    draw_symbol(dc, {all.right - button, 0, all.right, all.bottom}, u"expand_more", kButtonWidth,
                !IsWindowEnabled() ? look::kFaint
                : holds_focus()    ? look::kAccent
                                   : look::kMuted);
}

bool CComboBox::holds_focus() const { return holds_window(m_hWnd, focus_window()); }

// To the parent, the box and its field are one control: it isn't told when the focus moves between
// them.
void CComboBox::focus_event(bool has_it, HWND other) {
    if (!has_it && holds_window(m_hWnd, other)) return;
    Invalidate(false);
    if (has_it && has_focus() && edit_.m_hWnd) {
        edit_.SetSel(0, -1);
        edit_.SetFocus();
    }
    if (!has_it && dropped_ && !close_list()) return;
    if (!holds_window(m_hWnd, other)) tell_parent(has_it ? CBN_SETFOCUS : CBN_KILLFOCUS);
}

// The place of the open list, wide enough for its texts: below the field, or above it when the list
// doesn't fit below and there is more room above.
RECT CComboBox::list_rect() {
    const RECT inner = client_to_screen(m_hWnd, client()), outer = window_rect(m_hWnd);
    const RECT field =
        has_style(WS_BORDER) ? outer : RECT{inner.left, outer.top, inner.right, outer.bottom};
    const RECT screen = monitor_of(field).rcWork;
    const int border = 2 * system_metric(SM_CYBORDER), row = list_->GetItemHeight();
    const int below = screen.bottom - field.bottom, above = field.top - screen.top;
    int rows = std::clamp(GetCount(), 1, kMostRows);
    const bool upward = rows * row + border > below && above > below;
    rows = std::clamp(((upward ? above : below) - border) / row, 1, rows);

    int widest = 0;
    for (int i = 0; i < std::min(GetCount(), 10 * kMostRows); ++i)
        widest = std::max(widest, text_width(font(), GetLBText(i)));
    const int bar = rows < GetCount() ? ScrollBarLook().thickness : 0;
    const int width = std::min(std::max(width_of(field), widest + 2 * kTextPadding + border + bar),
                               width_of(screen));
    const int height = rows * row + border;
    return CRect({std::clamp(field.left, screen.left, screen.right - width),
                  upward ? field.top - height : field.bottom},
                 {width, height});
}

void CComboBox::ShowDropDown(bool show) {
    if (show == dropped_ || !m_hWnd) return;
    if (!show) return void(close_list());
    if (!tell_parent(CBN_DROPDOWN)) return;
    dropped_ = true;
    // When the user has typed an item's text, the keys go on from that item.
    int pointed = selected_;
    for (int i = 0; pointed < 0 && edit_.m_hWnd && i < list_->GetCount(); ++i) {
        if (list_->GetText(i) == edit_.GetWindowText()) pointed = i;
    }
    list_->open(list_rect(), pointed);
}

// Returns false when the control was destroyed meanwhile.
bool CComboBox::close_list() {
    dropped_ = false;
    list_->close();
    return tell_parent(CBN_CLOSEUP);
}

// A field that can be edited keeps its text until the parent has heard of the choice: what was
// typed belongs to the previous item, and the parent may want to keep it.
void CComboBox::choose(int index) {
    selected_ = edit_.m_hWnd ? list_->SetCurSel(index) : SetCurSel(index);
    const bool lives =
        tell_parent(CBN_SELENDOK) && (!dropped_ || close_list()) && tell_parent(CBN_SELCHANGE);
    if (!lives || !edit_.m_hWnd || selected_ < 0) return;
    SetCurSel(selected_);
    edit_.SetSel(0, -1);
}

// While the list is open, keys only point at an item. While it is closed, they choose the item or,
// if ChooseOnlyWhenOpen was called for this box, open the list instead.
void CComboBox::go_to(int index) {
    if (index < 0) return;
    if (dropped_) return void(list_->SetCurSel(index));
    if (!chooses_closed_) return ShowDropDown();
    if (index != selected_) choose(index);
}

bool CComboBox::wants_key(uint32_t key) const {
    return dropped_ && (key == VK_RETURN || key == VK_ESCAPE);
}

bool CComboBox::is_list_key(uint32_t key) const {
    return key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT || key == VK_F4 ||
           wants_key(key);
}

void CComboBox::key_event(uint32_t key) {
    const int pointed = dropped_ ? list_->GetCurSel() : selected_;
    if (dropped_ && (key == VK_RETURN || key == VK_F4) && pointed >= 0) return choose(pointed);
    if (key == VK_F4 || wants_key(key)) return ShowDropDown(!dropped_);
    go_to(list_->item_after_key(key, pointed, kMostRows));
}

void CComboBox::character_event(char16_t letter) {
    go_to(list_->item_after_typing(letter, dropped_ ? list_->GetCurSel() : selected_));
}

}  // namespace platform
