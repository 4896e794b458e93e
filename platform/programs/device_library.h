// The libraries of devices that most programs never use are loaded by those who do.
#pragma once

namespace platform {

// A function of the library "lib<library>.so" that lies beside this one, and stays loaded. Null,
// and told on the error output, when it cannot be had.
void* device_function(const char* library, const char* name);

}  // namespace platform
