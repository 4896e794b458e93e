// A record of the event log as the recorder's owner gets to see it, in a terminal or in the window.
#pragma once

#include <algorithm>
#include <string>

#include "common/log/event_log.h"
#include "platform/text/format.h"

namespace zn {

// "!" marks what needs a look. Control characters become blanks, so that text from outside can
// neither steer the terminal nor begin a line.
inline std::u16string log_line(const SYSTEMTIME& time, LogLevel level, std::u16string text) {
    std::ranges::replace_if(
        text, [](char16_t c) { return c < u' ' || (c >= 0x7F && c < 0xA0); }, u' ');
    return platform::format(u"%02d:%02d:%02d %s %s", time.wHour, time.wMinute, time.wSecond,
                            level > kLogCritical ? u" " : u"!", text);
}

}  // namespace zn
