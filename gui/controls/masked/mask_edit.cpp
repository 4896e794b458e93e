#include "gui/controls/masked/mask_edit.h"

#include <algorithm>

#include "gui/controls/chart/model.h"
#include "gui/controls/fields/edit.h"
#include "gui/controls/shared/painting.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr uint32_t kFirstEditId = 100;
constexpr int kMargin = 3;
constexpr int kEditSlack = 5;  // an edit's own margins and its caret

}  // namespace

void MaskEdit::SetFormat(const char16_t* mask, char16_t field_character, uint32_t type) {
    ResetFormat();
    items_ = cut_mask(mask ? mask : u"", field_character);
    for (int item = 0; item < GetCount(); ++item) {
        if (!items_[item].is_field) continue;
        auto* const edit = new Edit;
        edit->Create(WS_CHILD | WS_VISIBLE | ES_CENTER | (type == kDigits ? ES_NUMBER : 0), {},
                     this, kFirstEditId + item);
        edit->LimitText(count_of(items_[item].text));
        edit->SetFont(GetFontFromId());
        edit->EnableWindow(IsEnableWnd());
        AddWnd(edit);
    }
    lay_out();
}

// Clears the items before it destroys their edits. An edit with the focus then sends EN_KILLFOCUS,
// which OnCommand ignores because the edit's item is gone.
void MaskEdit::ResetFormat() {
    const int count = GetCount();
    items_.clear();
    rects_.clear();
    for (int item = 0; item < count; ++item) RemWnd(kFirstEditId + item, 1);
    Invalidate(false);
}

void MaskEdit::SetOffset(int left, int right) {
    left_offset_ = left;
    right_offset_ = right;
    lay_out();
}

// ---- Items

int MaskEdit::GetFieldCount() const {
    return std::ranges::count(items_, true, &MaskItem::is_field);
}

int MaskEdit::index_of(int n, bool is_field) const {
    if (items_.empty() || n < 0 || n >= GetCount()) return -1;
    const int item = 2 * n + (items_[0].is_field != is_field);
    return item < GetCount() ? item : -1;
}

int MaskEdit::Index2Field(int item) const {
    return element_at(items_, item) && items_[item].is_field ? item / 2 : -1;
}

Edit* MaskEdit::GetEditCtrl(int item) const {
    return Index2Field(item) >= 0 ? GetCtrl<Edit>(kFirstEditId + item) : nullptr;
}

int MaskEdit::field_of(HWND window) const {
    return window_parent(window) == m_hWnd ? Index2Field(window_id(window) - kFirstEditId) : -1;
}

// ---- Texts

std::u16string MaskEdit::GetFieldText(int field) const {
    const Edit* const edit = GetFieldEditCtrl(field);
    return edit ? edit->GetWindowText() : u"";
}

int MaskEdit::SetFieldText(int field, const WndText& text) {
    Edit* const edit = GetFieldEditCtrl(field);
    return edit && (edit->SetWndText(text), true);
}

int MaskEdit::field_number(int field, int otherwise) const {
    if (const Edit* const edit = GetFieldEditCtrl(field)) edit->GetWndText(otherwise);
    return otherwise;
}

void MaskEdit::set_field_number(int field, int number, int digits) {
    std::u16string text = format(u"%d", number);
    text.insert(0, std::max(digits - count_of(text), 0), u'0');
    if (text != GetFieldText(field)) SetFieldText(field, text);
}

std::u16string MaskEdit::GetNonFieldText(int n) const {
    return index_of(n, false) >= 0 ? items_[index_of(n, false)].text : u"";
}

int MaskEdit::SetNonFieldText(int n, const char16_t* text) {
    if (!text || index_of(n, false) < 0) return 0;
    items_[index_of(n, false)].text = text;
    return lay_out(), 1;
}

std::u16string MaskEdit::GetText() const {
    std::u16string text;
    for (int item = 0; item < GetCount(); ++item)
        text += items_[item].is_field ? GetFieldText(Index2Field(item)) : items_[item].text;
    return text;
}

int MaskEdit::SetText(const char16_t* text) {
    if (!text) return 0;
    int field = 0;
    for (const std::u16string& part : field_texts(items_, text)) SetFieldText(field++, part);
    return 1;
}

// ---- The picture

// Places the items from the left, each as wide as its text can become, so that they read as one
// text. When there is not enough room, the fields get narrower.
void MaskEdit::lay_out() {
    const RECT all = client();
    if (is_empty(all)) return;
    const HFONT font = GetFontFromId();
    int fields = 0, room = all.right - left_offset_ - right_offset_ - kMargin;
    std::vector<int> widths;
    for (const MaskItem& item : items_) {
        widths.push_back(item.is_field
                             ? text_width(font, std::u16string(item.text.size(), u'0')) + kEditSlack
                             : text_width(font, item.text) + 2 * gap_);
        item.is_field ? fields += widths.back() : room -= widths.back();
    }
    const int height = font_metrics(font).tmHeight;
    POINT at = centred_at(left_offset_ + kMargin, all, height);
    rects_.clear();
    for (int item = 0; item < GetCount(); ++item) {
        Edit* const edit = GetEditCtrl(item);
        const int width =
            edit && room < fields ? MulDiv(widths[item], std::max(room, 0), fields) : widths[item];
        rects_.push_back(CRect(at, {width, height}));
        if (edit) edit->MoveWindow(rects_.back());
        at.x += width;
    }
    Invalidate(false);
}

void MaskEdit::OnPreInit(PreInitEvent* event) { event->create->style |= WS_CLIPCHILDREN; }

void MaskEdit::OnRelease(ReleaseEvent* event) {
    ResetFormat();
    DrawnCtrl::OnRelease(event);
}

void MaskEdit::OnSize(SizeEvent* event) {
    DrawnCtrl::OnSize(event);
    lay_out();
}

void MaskEdit::OnDraw(DrawEvent* event) {
    DrawBkgnd(event);
    const COLORREF ink =
        IsEnableWnd() ? GetColorFromId(IDDRI_MASKEDIT_TCOLOR) : GetSysColor(COLOR_GRAYTEXT);
    for (int item = 0; item < count_of(rects_); ++item) {
        if (items_[item].is_field) continue;
        paint_text(*event->dc, GetFontFromId(), ink, items_[item].text, rects_[item],
                   DT_CENTER | DT_VCENTER | DT_SINGLELINE);
    }
}

void MaskEdit::OnEnable(EnableEvent* event) {
    for (CWnd* child : GetWndItems()) child->EnableWindow(event->enabled);
    DrawnCtrl::OnEnable(event);
}

// ---- The user

// The window that loses the focus notifies its owner, who may end this control or give it other
// fields. So the edit is only used afterwards if its window is still there.
bool MaskEdit::focus_field(int field) {
    Edit* const edit = GetFieldEditCtrl(field);
    if (!edit) return false;
    const HWND window = edit->m_hWnd;
    digits_typed_ = 0;
    set_focus(window);
    if (is_window(window)) edit->SetSel(0, -1);
    return true;
}

// A click selects the whole field, so that the next digit replaces its text. If the click only set
// the caret, a full field would take no digit.
int MaskEdit::OnPreTransMsg(MSG* message) {
    const bool pressed = message->message == WM_LBUTTONDOWN;
    return DrawnCtrl::OnPreTransMsg(message) || (pressed && focus_field(field_of(message->hwnd)));
}

// An arrow at the start or end of a field leads into the field on that side.
int MaskEdit::OnKeyPress(KeyEvent* event) {
    const int field = field_of(event->window);
    const bool is_arrow = event->key == VK_LEFT || event->key == VK_RIGHT;
    if (is_arrow || event->key == VK_BACK || event->key == VK_DELETE) digits_typed_ = 0;
    if (field < 0 || !is_arrow) return 0;
    const bool left = event->key == VK_LEFT;
    int start = 0, end = 0;
    GetFieldEditCtrl(field)->GetSel(start, end);
    const int next = left ? field - 1 : field + 1;
    Edit* const edit = GetFieldEditCtrl(next);
    if (!edit || start != end || start != (left ? 0 : count_of(GetFieldText(field)))) return 0;
    const HWND window = edit->m_hWnd;
    set_focus(window);
    if (!is_window(window)) return 1;
    const int caret = left ? count_of(GetFieldText(next)) : 0;
    edit->SetSel(caret, caret);
    return 1;
}

// Whether the field has no room for another digit at its caret.
bool MaskEdit::is_full(int field) const {
    int start = 0, end = 0;
    GetFieldEditCtrl(field)->GetSel(start, end);
    return start == end &&
           count_of(GetFieldText(field)) == count_of(items_[Field2Index(field)].text);
}

// The user can type the text as it is written: a character of the fixed text after a field leads
// into the next field, and so does a digit when the field already has all its digits.
int MaskEdit::OnChar(CharEvent* event) {
    const int field = field_of(focus_window()), item = Field2Index(field);
    if (!element_at(items_, item)) return 0;
    const bool is_last = item + 1 >= GetCount();
    if (!is_last && items_[item + 1].text.find(event->character) != std::u16string::npos)
        return focus_field(field + 1);
    if (event->character < u'0' || event->character > u'9') return 0;
    if (digits_typed_ < count_of(items_[item].text) && !(digits_typed_ && is_full(field)))
        return digits_typed_ += !is_full(field), 0;
    const auto alive = life();
    if (!focus_field(field + 1)) return 0;
    if (*alive) digits_typed_ = 1;
    zn::SendMsg(focus_window(), WM_CHAR, event->character);
    return 1;
}

int MaskEdit::OnCommand(CmdEvent* event) {
    if (event->id < kFirstEditId) return 0;
    if (const int item = event->id - kFirstEditId; GetEditCtrl(item))
        OnEditNotify(item, event->code);
    return 1;
}

}  // namespace zn
