// Runs Qt in this process, and hands work to its thread. Qt runs on the main thread, and its
// objects of windows, screens and clipboard may be used only there.
#pragma once

#include <functional>

namespace platform {

// Queues the work and returns at once. Work runs in the order in which it came, and is dropped once
// Qt has ended.
void on_main_thread(std::function<void()> work);

// The same, but waits until the work has run or was dropped. On the main thread it runs at once.
// Never call it while holding a picture's lock, for which the main thread may be waiting.
void wait_for_main_thread(const std::function<void()>& work);

// Has `clean_up` run on the main thread just before Qt ends, the latest first: the place to delete
// Qt's objects.
void at_host_end(std::function<void()> clean_up);

}  // namespace platform
