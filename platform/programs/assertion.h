// Asking the user what to do about a failed assertion, in programs that have windows to ask with.
#pragma once

#include <string>

namespace platform {

enum class AssertionAnswer { kAbort, kRetry, kIgnore };

// kIgnore where nobody can be asked.
AssertionAnswer ask_about_assertion(const std::u16string& place);

// The function that asks the user, and waits for his answer, on any thread. Null takes it away.
using AssertionBox = AssertionAnswer (*)(const std::u16string& place);
void set_assertion_box(AssertionBox box);

}  // namespace platform
