// Loads and calls the module `znpictures`, the suite's only way to Qt: for fonts, image files,
// printers and the host that shows windows. The first call loads it, and starts Qt on the process's
// main thread. A program that needs none of this never loads it.
#pragma once

#include <functional>

// For the module's extern "C" functions.
#define ZN_PICTURES_EXPORT __attribute__((visibility("default")))

namespace platform {

// Runs the program on a second thread and keeps the main thread, which calls this, for the module.
// The module ends after the program. Signals go to the program's threads.
int run_beside_pictures(const std::function<int()>& program);

// Starts the module without waiting for it. For a program that will soon need it.
void wake_pictures();

// Starts the module if it doesn't run yet, and returns the function that it exports under this
// name. Null when the module has ended or cannot be started, which the terminal is told once.
void* pictures_symbol(const char* name);

template <class Function>
Function* pictures_function(const char* name) {
    return reinterpret_cast<Function*>(pictures_symbol(name));
}

}  // namespace platform
