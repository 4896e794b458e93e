#include "platform/desktop/controls/lists/list_keys.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>

#include "platform/windows/clock.h"
#include "platform/windows/keys.h"

namespace platform {
namespace {

constexpr int64_t kTypingPauseMs = 1000;

bool is_digit(char16_t c) { return c >= u'0' && c <= u'9'; }

std::u16string recased(std::u16string text, wint_t (*change)(wint_t, locale_t)) {
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!unicode) return text;
    for (char16_t& unit : text) unit = static_cast<char16_t>(change(unit, unicode));
    return text;
}

}  // namespace

std::u16string in_lower_case(std::u16string text) { return recased(std::move(text), towlower_l); }
std::u16string in_upper_case(std::u16string text) { return recased(std::move(text), towupper_l); }

int index_after_key(uint32_t key, int from, int count, KeySteps steps) {
    const struct {
        uint32_t key;
        int by;
    } moves[] = {{VK_UP, -steps.down},    {VK_DOWN, steps.down},   {VK_LEFT, -steps.right},
                 {VK_RIGHT, steps.right}, {VK_PRIOR, -steps.page}, {VK_NEXT, steps.page},
                 {VK_HOME, -count},       {VK_END, count}};
    for (const auto& move : moves) {
        if (move.key != key || move.by == 0 || count == 0) continue;
        const bool arrow = key >= VK_LEFT && key <= VK_DOWN;
        if (arrow && from < 0) return 0;
        if (arrow && from + move.by < 0) return from;
        return std::clamp(from + move.by, 0, count - 1);
    }
    return -1;
}

int TypeAhead::find(char16_t letter, int from, int count,
                    const std::function<std::u16string(int)>& text_of) {
    const int64_t now = message_clock();
    if (now - last_time_ > kTypingPauseMs) typed_.clear();
    if (letter < u' ' || (letter == u' ' && typed_.empty())) return -1;
    last_time_ = now;
    typed_ += in_lower_case({letter});

    const auto next = [&](const std::u16string& wanted, int first, bool whole_number = false) {
        for (int i = 0; i < count; ++i) {
            const int index = (std::max(0, first) + i) % count;
            const std::u16string text = in_lower_case(text_of(index));
            const bool goes_on =
                whole_number && is_digit(text[std::min(wanted.size(), text.size())]);
            if (text.starts_with(wanted) && !goes_on) return index;
        }
        return -1;
    };
    // Digits look for the whole number first: if there is an item 2, "2" leads to it and not to 20.
    // A second "2" leads to 22. Only if no item begins with 22, it leads to the next one that
    // begins with 2.
    int found = is_digit(letter) ? next(typed_, from, true) : -1;
    if (found < 0 && typed_.size() > 1) found = next(typed_, from);
    const bool goes_round = typed_.find_first_not_of(typed_[0]) == typed_.npos;
    return found < 0 && goes_round ? next(typed_.substr(0, 1), from + 1) : found;
}

}  // namespace platform
