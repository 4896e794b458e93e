// Starts the web watch console that is installed here, and waits until its user can see it.
#pragma once

#include <functional>
#include <string>

#include "programs/webwatch/recorder_line.h"

namespace zn {

bool is_console_open();

// Null when its window is in front, or the user was told by itself why it ended; else what to tell
// him. `is_stopped` is asked while it waits for the window: then the console is left to itself.
const char16_t* start_console(const std::u16string& program, const RecorderAddress& recorder,
                              const std::function<bool()>& is_stopped);

}  // namespace zn
