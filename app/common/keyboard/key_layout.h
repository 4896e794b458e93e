// The keys of the keyboard on the screen, and where they lie in its window.
#pragma once

#include <vector>

#include "platform/types.h"

namespace zn {

struct ScreenKey {
    enum Kind { kCharacter, kControl, kShift, kCapsLock, kClose };

    Kind kind;
    char16_t plain, shifted;  // of kCharacter; `plain` is also the VK_ code of kControl
    const char16_t* symbol;   // shown in place of a character, or null
    platform::RECT rect;
};

const std::vector<ScreenKey>& screen_keys();
platform::SIZE screen_keyboard_size();
platform::RECT screen_keyboard_grip();

}  // namespace zn
