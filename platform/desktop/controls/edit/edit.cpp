// The text of an edit field, and its picture. The caret does not blink: a window that nobody
// touches is to cost nothing.

#include "platform/desktop/controls/edit/edit.h"

#include <algorithm>
#include <utility>

#include "platform/desktop/controls/lists/list_keys.h"
#include "platform/desktop/host/host.h"
#include "platform/drawing/drawing.h"
#include "platform/text/format.h"

namespace platform {
namespace {

constexpr int kUsualLimit = 30'000;
// At both sides of the text in a field without WS_BORDER. The usual padding lies outside such a
// field, in the border that its skin or its parent paints.
constexpr int kMargin = 2;
constexpr int kCaretWidth = 1;

}  // namespace

CEdit::CEdit() : NativeControl(u"Edit", IDC_IBEAM), limit_(kUsualLimit) {}

void CEdit::LimitText(int length) { limit_ = length > 0 ? length : kUsualLimit; }

void CEdit::SetSel(int start, int end) {
    const int length = static_cast<int>(content_.text.size());
    if (start < 0) return place_caret(content_.caret, false);
    content_.anchor = std::min(start, length);
    place_caret(end < 0 ? length : std::min(end, length), true);
}

void CEdit::GetSel(int& start, int& end) const { start = content_.start(), end = content_.end(); }

void CEdit::ReplaceSel(const std::u16string& text) {
    Content next = content_;
    next.text.replace(next.start(), next.end() - next.start(), text);
    next.anchor = next.caret = next.start() + static_cast<int>(text.size());
    change_to(std::move(next));
}

std::u16string CEdit::Describe() const {
    return format(u"%d %d", content_.start(), content_.end());
}

Param CEdit::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    switch (message) {
        case WM_CREATE:
            has_bar_[SB_HORZ] = has_style(WS_HSCROLL);
            has_bar_[SB_VERT] = has_style(WS_VSCROLL);
            if (has_style(WS_HSCROLL | WS_VSCROLL))
                set_scroll_bar_look(m_hWnd, {.background = look::kWindow});
            content_ = {GetWindowText()};
            break;
        case desktop::WM_IME_COMPOSITION:
            if (!has_style(ES_READONLY)) compose(*reinterpret_cast<const std::u16string*>(lParam));
            return 0;
        case WM_SETTEXT:
            take_text(reinterpret_cast<const char16_t*>(lParam));
            return 1;
        case WM_CUT:
        case WM_COPY:
        case WM_PASTE:
        case WM_CLEAR:
            use_clipboard(message);
            return 0;
    }
    return NativeControl::DefWindowProc(message, wParam, lParam);
}

void CEdit::compose(const std::u16string& text) {
    if (text == composed_) return;
    // Deletes the selection in a way that can be undone.
    if (content_.start() != content_.end()) enter(u"");
    composed_ = text;
    layout_event();
    reveal(caret_rect());
    Invalidate(false);
    tell_caret();
}

void CEdit::tell_caret() const {
    if (!has_focus() || has_style(ES_PASSWORD | ES_NUMBER)) return;
    const RECT caret = moved(caret_rect(), CRect(view()).TopLeft() - scrolled());
    desktop::host().follow_caret(top_level_of(m_hWnd),
                                 moved(caret, client_to_screen(m_hWnd, POINT{})));
}

void CEdit::take_text(const char16_t* text) {
    Content next{text ? text : u""};
    if (has_style(ES_UPPERCASE)) next.text = in_upper_case(std::move(next.text));
    if (has_style(ES_LOWERCASE)) next.text = in_lower_case(std::move(next.text));
    // Ignores the same text: a parent that sets it again whenever it is told of a change would be
    // told for ever.
    if (telling_ && next.text == content_.text) return;
    // A user who is typing while the parent corrects the text goes on at its end.
    if (has_focus()) next.anchor = next.caret = static_cast<int>(next.text.size());
    earlier_.clear();
    typed_up_to_ = -1;
    change_to(std::move(next));
}

void CEdit::change_to(Content next) {
    content_ = std::move(next);
    CWnd::DefWindowProc(WM_SETTEXT, 0, as_param(content_.text.c_str()));
    layout_event();
    place_caret(content_.caret, true);

    const auto alive = life();
    const bool was_telling = std::exchange(telling_, true);
    if (tell_parent(EN_UPDATE)) tell_parent(EN_CHANGE);
    if (*alive) telling_ = was_telling;
}

void CEdit::place_caret(int index, bool extend) {
    content_.caret = index;
    if (!extend) content_.anchor = index;
    wanted_x_ = -1;
    reveal(caret_rect());
    Invalidate(false);
    tell_caret();
}

void CEdit::layout_event() {
    std::u16string shown = content_.text;
    shown.insert(content_.caret, composed_);
    const bool several = has_style(ES_MULTILINE);
    const bool wraps = several && !has_style(ES_AUTOHSCROLL) && !has_bar_[SB_HORZ];
    lines_.lay_out(shown, {font(), has_style(ES_PASSWORD) && !several, several,
                           wraps ? std::max(1, width_of(view()) - kCaretWidth) : 0});
    update_scroll_bars();
}

void CEdit::focus_event(bool has_it, HWND) {
    if (has_it && is_key_down(VK_TAB) && !has_style(ES_MULTILINE)) SetSel(0, -1);
    if (has_it) {
        tell_caret();
    } else {
        compose(u"");
        desktop::host().follow_caret(top_level_of(m_hWnd), {});
    }
    tell_parent(has_it ? EN_SETFOCUS : EN_KILLFOCUS);
}

RECT CEdit::view() const {
    // A field with WS_BORDER has no skin or parent that paints a padded border around it. So its
    // padding lies inside.
    const bool bare = has_style(WS_BORDER);
    const RECT inner = inflated(client(), bare ? -kTextPadding : -kMargin, 0);
    if (has_style(ES_MULTILINE)) return inflated(inner, 0, bare ? -kTextPadding / 2 : 0);
    const int top = (height_of(inner) - line_height()) / 2;
    return {inner.left, top, inner.right, top + line_height()};
}

SIZE CEdit::content_size() {
    return {lines_.widest() + kCaretWidth, lines_.count() * line_height()};
}
SIZE CEdit::scroll_step() { return {line_height(), line_height()}; }
bool CEdit::shows_bar(int bar) const { return has_bar_[bar] && has_style(ES_MULTILINE); }

// In coordinates of the content, as for caret_rect.
POINT CEdit::line_origin(int line) const {
    const int spare = std::max(0, width_of(view()) - kCaretWidth - lines_[line].width());
    return {has_style(ES_CENTER)  ? spare / 2
            : has_style(ES_RIGHT) ? spare
                                  : 0,
            line * line_height()};
}

RECT CEdit::caret_rect() const {
    const int caret = content_.caret + static_cast<int>(composed_.size());
    const int line = lines_.line_of(caret);
    return CRect(line_origin(line) + POINT{lines_[line].x_of(caret), 0},
                 {kCaretWidth, line_height()});
}

int CEdit::index_at(POINT point) const {
    const POINT inside = point - CRect(view()).TopLeft() + scrolled();
    const int line = std::clamp(inside.y / line_height(), 0, lines_.count() - 1);
    return lines_[line].index_at(inside.x - line_origin(line).x);
}

void CEdit::paint_line(HDC dc, int number) {
    const EditLines::Line& line = lines_[number];
    const POINT at = line_origin(number) + CRect(view()).TopLeft() - scrolled();
    const int start = std::max(content_.start(), line.start()),
              end = std::min(content_.end(), line.end());
    if (start < end && (has_focus() || has_style(ES_NOHIDESEL))) {
        fill_rect(dc, moved({line.x_of(start), 0, line.x_of(end), line_height()}, at),
                  look::kAccentDim);
    }
    TextOut(dc, at.x, at.y, line.shown);
    const int composed = std::clamp(content_.caret, line.start(), line.end()),
              behind = std::min(content_.caret + static_cast<int>(composed_.size()), line.end());
    if (composed < behind) {
        fill_rect(
            dc,
            moved({line.x_of(composed), line_height() - 1, line.x_of(behind), line_height()}, at),
            GetTextColor(dc));
    }
}

void CEdit::paint_event(HDC dc) {
    const bool fixed = has_style(ES_READONLY | WS_DISABLED);
    fill_rect(dc, client(),
              ask_colours(fixed ? WM_CTLCOLORSTATIC : WM_CTLCOLOREDIT, dc, look::kWindow));
    const CRect seen = view();
    IntersectClipRect(dc, seen.left, 0, seen.right, client().bottom);
    const int last = std::min(lines_.count() - 1, (scrolled().y + seen.Height()) / line_height());
    for (int line = scrolled().y / line_height(); line <= last; ++line) paint_line(dc, line);
    if (has_focus())
        fill_rect(dc, moved(caret_rect(), seen.TopLeft() - scrolled()), GetTextColor(dc));
}

}  // namespace platform
