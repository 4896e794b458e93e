#include "platform/windows/keys.h"

#include <bitset>

namespace platform {
namespace {

constexpr uint32_t kLastMouseMessage = 0x020A;

thread_local std::bitset<256> down;

// Keys and buttons whose state comes with all input, so that a release which went to another
// program is noticed, too.
constexpr struct {
    uint32_t flag, key;
} kFlagKeys[] = {{MK_LBUTTON, VK_LBUTTON}, {MK_RBUTTON, VK_RBUTTON}, {MK_MBUTTON, VK_MBUTTON},
                 {MK_SHIFT, VK_SHIFT},     {MK_CONTROL, VK_CONTROL}, {MK_ALT, VK_MENU}};

}  // namespace

bool is_key_down(uint32_t key) { return key < down.size() && down[key]; }

void windows::note_keys(const MSG& input) {
    const bool key = is_press(input) || is_release(input);
    if (!key && (input.message < WM_MOUSEMOVE || input.message > kLastMouseMessage)) return;
    for (const auto& row : kFlagKeys) down[row.key] = input.keys & row.flag;
    if (key) down[static_cast<uint8_t>(input.wParam)] = is_press(input);
}

void windows::forget_keys() { down.reset(); }

}  // namespace platform
