// The box that asks about a failed assertion. It needs no skin, which may be what has failed.
#pragma once

#include "platform/programs/assertion.h"

namespace platform::desktop {

// Without a screen it returns kIgnore at once, unless a test drives the program.
AssertionAnswer show_assertion_box(const std::u16string& place);

}  // namespace platform::desktop
