// Starts the web watch console that is installed here, and waits until its user can see it.
#pragma once

#include <functional>
#include <string>

#include "programs/webwatch/recorder_line.h"

namespace zn {

bool is_console_open();

// Returns what to tell the user. That is null when the console's window is in front, or the console
// has told him itself why it ended. If `is_stopped` returns true during the wait for the window,
// the console is left to itself.
const char16_t* start_console(const std::u16string& program, const RecorderAddress& recorder,
                              const std::function<bool()>& is_stopped);

}  // namespace zn
