// The box that asks about a failed assertion. It needs no skin, which may be what has failed.
#pragma once

#include "platform/programs/assertion.h"

namespace platform::desktop {

// Where there is neither a screen nor a driver, it answers kIgnore at once.
AssertionAnswer show_assertion_box(const std::u16string& place);

}  // namespace platform::desktop
