#include "platform/programs/window_process.h"

#include <poll.h>
#include <signal.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <fstream>

#include "platform/text/utf.h"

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
    process_ = process_of(window_thread(window));
    if (process_ <= 0 || process_ == getpid()) return;
    const int held = syscall(SYS_pidfd_open, process_, 0);
    // Meanwhile the program may have ended, and another process may have got its number. If the
    // window still exists, the number is still that of its program.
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

bool WindowProcess::has_ended() const {
    pollfd end{pidfd_, POLLIN, 0};
    return pidfd_ < 0 || poll(&end, 1, 0) > 0;
}

std::vector<std::u16string> WindowProcess::arguments() const {
    std::ifstream line("/proc/" + std::to_string(process_) + "/cmdline");
    std::vector<std::u16string> list;
    std::string argument;
    std::getline(line, argument, '\0');
    while (std::getline(line, argument, '\0')) list.push_back(to_utf16(argument));
    return list;
}

}  // namespace platform
