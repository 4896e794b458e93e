// Qt's life in this process, for the rest of the module. Qt runs on the main thread, and its
// objects of windows, screens and clipboard may be used only there.
#pragma once

#include <functional>

namespace platform {

// Queues the work and returns at once. Works run in order; after the end they are dropped.
void on_main_thread(std::function<void()> work);

// The same, but waits until it has run or was dropped. Never call it holding a picture's lock.
void wait_for_main_thread(const std::function<void()>& work);

// Runs on the main thread just before Qt ends, the latest first: the place to delete Qt's objects.
void at_host_end(std::function<void()> clean_up);

}  // namespace platform
