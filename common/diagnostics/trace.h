// A trace file for each thread, for following what it did: C:\znthr<thread>_<number>.txt. Only
// programs outside the suite use it.
#pragma once

#include "platform/text/format.h"

namespace zn {

void ftrace_text(std::u16string text);

// Appends to the thread's file, at most 4095 characters a message, and adds no line end. At 1 MiB
// the next file begins.
template <class... Args>
void ftrace(const char16_t* pattern, const Args&... args) {
    ftrace_text(platform::format(pattern, args...));
}

}  // namespace zn
