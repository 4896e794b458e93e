// Messages for somebody who looks for a fault in a running program.
#pragma once

#include "platform/text/format.h"

namespace zn {

// Writes to the program's error output, at most 1023 characters.
void debug_text(std::u16string text);
template <class... Args>
void ZnTrace(const char16_t* pattern, const Args&... args) {
    debug_text(platform::format(pattern, args...));
}

// Reports a failed assertion. A program with windows also asks the user what to do, unless it is
// already asking him about another one. Returns 0 to go on and 1 to break into the debugger, or
// ends the program if he chooses that.
int ZnAssert(const char* file, int line, const char* expression);

// Writes to the file that the registry names as "Trace file" below
// HKEY_LOCAL_MACHINE\SOFTWARE\Zorvane, at most 511 characters. Without that setting a call costs
// next to nothing.
bool is_nptrace_on();
void nptrace_text(std::u16string text);
template <class... Args>
void nptrace(const char16_t* pattern, const Args&... args) {
    if (is_nptrace_on()) nptrace_text(platform::format(pattern, args...));
}

}  // namespace zn
