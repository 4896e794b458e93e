// A trace file for each thread, for following what it did: C:\znthr<thread>_<number>.txt.
#pragma once

#include "platform/text/format.h"

namespace zn {

void ftrace_text(std::u16string text);

// At most 4095 characters a message. No line end is added. A file that reaches 1 MiB is followed by
// the next.
template <class... Args>
void ftrace(const char16_t* pattern, const Args&... args) {
    ftrace_text(platform::format(pattern, args...));
}

}  // namespace zn
