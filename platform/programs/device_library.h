// Loads libraries that most programs never use, such as those for sound and printers, when they are
// needed.
#pragma once

namespace platform {

// A function of "lib<library>.so", which lies beside this library and stays loaded. Null, with a
// line on the error output, when it cannot be loaded.
void* device_function(const char* library, const char* name);

}  // namespace platform
