#include "platform/programs/window_process.h"

#include <signal.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <fstream>

namespace platform {
namespace {

pid_t process_of(uint32_t thread) {
    std::ifstream status("/proc/" + std::to_string(thread) + "/status");
    for (std::string word; status >> word;) {
        if (pid_t process = 0; word == "Tgid:" && status >> process) return process;
    }
    return 0;
}

}  // namespace

WindowProcess::WindowProcess(HWND window) {
    const pid_t process = process_of(window_thread(window));
    if (process <= 0 || process == getpid()) return;
    const int held = syscall(SYS_pidfd_open, process, 0);
    // Only a window that is still there proves that the number was its program's.
    if (held >= 0 && !is_window(window)) {
        close(held);
    } else {
        pidfd_ = held;
    }
}

WindowProcess::~WindowProcess() {
    if (pidfd_ >= 0) close(pidfd_);
}

bool WindowProcess::kill() const {
    return pidfd_ >= 0 && syscall(SYS_pidfd_send_signal, pidfd_, SIGKILL, nullptr, 0) == 0;
}

}  // namespace platform
