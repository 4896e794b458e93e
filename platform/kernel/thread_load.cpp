#include "platform/kernel/thread_load.h"

#include <fstream>
#include <string>

namespace platform {

std::optional<int64_t> time_on_processor_us(pid_t thread) {
    std::ifstream file("/proc/self/task/" + std::to_string(thread) + "/schedstat");
    int64_t running = 0, ready = 0;  // ns
    if (!(file >> running >> ready)) return std::nullopt;
    return (running + ready) / 1000;
}

}  // namespace platform
