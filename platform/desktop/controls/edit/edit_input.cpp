// What keys, mouse and clipboard do in an edit field.

#include <algorithm>
#include <utility>

#include "platform/desktop/controls/edit/edit.h"
#include "platform/desktop/controls/lists/list_keys.h"
#include "platform/desktop/exchange/clipboard.h"

namespace platform {
namespace {

constexpr size_t kMostUndoSteps = 100;

constexpr struct {
    uint32_t key;
    bool with_control;  // otherwise with Shift
    uint32_t message;
} kClipboardKeys[] = {
    {'X', true, WM_CUT},        {'C', true, WM_COPY},       {'V', true, WM_PASTE},
    {VK_DELETE, false, WM_CUT}, {VK_INSERT, true, WM_COPY}, {VK_INSERT, false, WM_PASTE},
};

bool is_first_half(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
bool is_digit(char16_t unit) { return unit >= u'0' && unit <= u'9'; }

bool is_in_word(char16_t unit) {
    const char16_t small = unit | 0x20;
    return unit > 0x7F || unit == u'_' || is_digit(unit) || (small >= u'a' && small <= u'z');
}

// Moves from `index` over the characters of a word or, without `in_word`, over those between words.
// Returns the index where they end.
int skip(const std::u16string& text, int index, int direction, bool in_word) {
    const int end = direction > 0 ? static_cast<int>(text.size()) : 0;
    while (index != end && is_in_word(text[direction > 0 ? index : index - 1]) == in_word)
        index += direction;
    return index;
}

// For a field of one line the text ends at its first break. For one of several lines, every break
// becomes "\r\n".
std::u16string with_own_breaks(const std::u16string& text, bool several) {
    std::u16string own;
    for (size_t i = 0; i < text.size() && text[i]; ++i) {
        if (text[i] != u'\r' && text[i] != u'\n') {
            own += text[i];
            continue;
        }
        if (!several) break;
        own += u"\r\n";
        if (text.compare(i, 2, u"\r\n") == 0) ++i;
    }
    return own;
}

}  // namespace

void CEdit::press_event(POINT at, uint32_t keys, bool twice) {
    selects_by_mouse_ = !twice;
    if (!take_focus()) return;
    compose(u"");
    const int index = index_at(at);
    if (!twice) return place_caret(index, keys & MK_SHIFT);
    if (has_style(ES_PASSWORD)) return SetSel(0, -1);
    SetSel(skip(content_.text, index, -1, true), skip(content_.text, index, 1, true));
}

void CEdit::move_event(POINT at) {
    if (is_pressed() && selects_by_mouse_) place_caret(index_at(at), true);
}

bool CEdit::wants_key(uint32_t key) const {
    return key == VK_RETURN && has_style(ES_MULTILINE) &&
           (has_style(ES_WANTRETURN) || is_key_down(VK_CONTROL));
}

void CEdit::key_event(uint32_t key) {
    const bool control = is_key_down(VK_CONTROL) && !is_key_down(VK_MENU),
               shift = is_key_down(VK_SHIFT);
    if (move_caret(key, control, shift)) return;
    for (const auto& row : kClipboardKeys) {
        if (row.key == key && (row.with_control ? control : shift))
            return void(SendMessage(row.message));
    }
    if (key == VK_BACK || key == VK_DELETE) return erase(key == VK_BACK ? -1 : 1, control);
    if (!control) return;
    if (key == 'A') return SetSel(0, -1);
    if (key == 'Z') return undo();
    if (key == VK_RETURN) character_event(u'\r');
}

void CEdit::character_event(char16_t unit) {
    const char16_t first = std::exchange(first_half_, is_first_half(unit) ? unit : 0);
    if (unit == u'\r' && has_style(ES_MULTILINE)) return enter(u"\r\n");
    if (unit < u' ' || unit == 0x7F || is_first_half(unit)) return;
    enter(first ? std::u16string{first, unit} : std::u16string{unit}, true);
}

// Where the caret would be one character or word further. In a password a step by words goes to the
// start or end, so that it doesn't show where the words are.
int CEdit::step(int direction, bool by_words) const {
    if (!by_words) return lines_.neighbour(content_.caret, direction);
    const std::u16string& text = content_.text;
    if (has_style(ES_PASSWORD)) return direction > 0 ? static_cast<int>(text.size()) : 0;
    const bool word_first = direction > 0;
    return skip(text, skip(text, content_.caret, direction, word_first), direction, !word_first);
}

bool CEdit::move_caret(uint32_t key, bool by_words, bool extend) {
    const int line = lines_.line_of(content_.caret);
    const int page = std::max(1, height_of(view()) / line_height());
    if (key == VK_LEFT || key == VK_RIGHT) {
        const bool leaves_selection = !extend && !by_words && content_.anchor != content_.caret;
        const int edge = key == VK_LEFT ? content_.start() : content_.end();
        place_caret(leaves_selection ? edge : step(key == VK_LEFT ? -1 : 1, by_words), extend);
    } else if (key == VK_HOME) {
        place_caret(by_words ? 0 : lines_[line].start(), extend);
    } else if (key == VK_END) {
        const int last = by_words ? lines_.count() - 1 : line;
        place_caret(lines_.place_in(last, lines_[last].end()), extend);
    } else if (const int to = index_after_key(key, line, lines_.count(), {1, 0, page}); to >= 0) {
        const int x = wanted_x_ >= 0 ? wanted_x_ : caret_rect().left;
        const int nearest = lines_[to].index_at(x - line_origin(to).x);
        if (to != line) place_caret(lines_.place_in(to, nearest), extend);
        wanted_x_ = x;
    } else {
        return false;
    }
    return true;
}

void CEdit::erase(int direction, bool by_words) {
    if (has_style(ES_READONLY)) return;
    if (content_.anchor == content_.caret) content_.anchor = step(direction, by_words);
    enter(u"");
}

// Puts what the user gives in place of the selection, as far as the field takes it.
void CEdit::enter(std::u16string text, bool typed) {
    if (has_style(ES_READONLY)) return;
    text = with_own_breaks(text, has_style(ES_MULTILINE));
    if (has_style(ES_NUMBER) && !std::ranges::all_of(text, is_digit)) return;
    if (has_style(ES_UPPERCASE)) text = in_upper_case(std::move(text));
    if (has_style(ES_LOWERCASE)) text = in_lower_case(std::move(text));

    const int selected = content_.end() - content_.start();
    const size_t room = std::max(0, limit_ - static_cast<int>(content_.text.size()) + selected);
    if (text.size() > room) {
        const bool splits = room > 0 && (is_first_half(text[room - 1]) || text[room - 1] == u'\r');
        text.resize(room - splits);
    }
    if (text.empty() && selected == 0) return;

    if (!typed || selected > 0 || content_.caret != typed_up_to_) earlier_.push_back(content_);
    if (earlier_.size() > kMostUndoSteps) earlier_.erase(earlier_.begin());
    typed_up_to_ = typed ? content_.start() + static_cast<int>(text.size()) : -1;
    ReplaceSel(text);
}

void CEdit::undo() {
    if (earlier_.empty() || has_style(ES_READONLY)) return;
    Content before = std::move(earlier_.back());
    earlier_.pop_back();
    typed_up_to_ = -1;
    change_to(std::move(before));
}

void CEdit::use_clipboard(uint32_t message) {
    if (message == WM_PASTE) {
        if (std::u16string text = clipboard_text(); !text.empty()) enter(std::move(text));
        return;
    }
    if (content_.anchor == content_.caret) return;
    if (message != WM_CLEAR) {
        if (has_style(ES_PASSWORD)) return;
        set_clipboard_text(
            content_.text.substr(content_.start(), content_.end() - content_.start()));
    }
    if (message != WM_COPY) enter(u"");
}

}  // namespace platform
