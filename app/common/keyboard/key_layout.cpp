#include "app/common/keyboard/key_layout.h"

#include <string_view>

#include "platform/windows/keys.h"

namespace zn {
namespace {

using namespace platform;

// Widths are in quarters of an ordinary key's place.
constexpr int kQuarter = 11, kOrdinary = 4, kRowWidth = 60, kRows = 5;
constexpr int kRowHeight = 40, kGap = 4, kMargin = 10, kGripHeight = 22;

class Rows {
 public:
    Rows& key(int width, ScreenKey::Kind kind, const char16_t* symbol, uint32_t code = 0) {
        return add(width, {kind, char16_t(code), char16_t(code), symbol, {}});
    }
    Rows& characters(std::u16string_view plain, std::u16string_view shifted,
                     int width = kOrdinary) {
        for (size_t i = 0; i < plain.size(); ++i) {
            add(width, {ScreenKey::kCharacter, plain[i], shifted[i], nullptr, {}});
        }
        return *this;
    }

    std::vector<ScreenKey> keys;

 private:
    Rows& add(int width, ScreenKey key) {
        const int left = kMargin + used_ % kRowWidth * kQuarter;
        const int top = kGripHeight + used_ / kRowWidth * kRowHeight;
        key.rect = {left, top, left + width * kQuarter - kGap, top + kRowHeight - kGap};
        keys.push_back(key);
        used_ += width;
        return *this;
    }

    int used_ = 0;
};

std::vector<ScreenKey> lay_out() {
    using enum ScreenKey::Kind;
    Rows rows;
    rows.characters(u"`1234567890-=", u"~!@#$%^&*()_+").key(8, kControl, u"backspace", VK_BACK);
    rows.key(6, kControl, u"keyboard_tab", VK_TAB).characters(u"qwertyuiop[]", u"QWERTYUIOP{}");
    rows.characters(u"\\", u"|", 6);
    rows.key(7, kCapsLock, u"keyboard_capslock").characters(u"asdfghjkl;'", u"ASDFGHJKL:\"");
    rows.key(9, kControl, u"keyboard_return", VK_RETURN);
    rows.key(9, kShift, u"arrow_upward").characters(u"zxcvbnm,./", u"ZXCVBNM<>?");
    rows.key(11, kShift, u"arrow_upward");
    rows.key(13, kClose, u"keyboard_hide").characters(u" ", u" ", 36);
    rows.key(5, kControl, u"chevron_left", VK_LEFT).key(6, kControl, u"chevron_right", VK_RIGHT);
    return rows.keys;
}

}  // namespace

const std::vector<ScreenKey>& screen_keys() {
    static const std::vector<ScreenKey> keys = lay_out();
    return keys;
}

SIZE screen_keyboard_size() {
    return {2 * kMargin + kRowWidth * kQuarter - kGap,
            kGripHeight + kRows * kRowHeight - kGap + kMargin};
}

RECT screen_keyboard_grip() {
    const int middle = screen_keyboard_size().cx / 2;
    return {middle - 20, kGripHeight / 2 - 2, middle + 20, kGripHeight / 2 + 2};
}

}  // namespace zn
