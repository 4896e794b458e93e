// A hold on the process of another program's window. It stays that process, whoever gets its number
// after its end.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

#include "platform/windows/window.h"

namespace platform {

class WindowProcess {
 public:
    explicit WindowProcess(HWND window);
    ~WindowProcess();
    WindowProcess(const WindowProcess&) = delete;
    WindowProcess& operator=(const WindowProcess&) = delete;

    // False when it has ended already, could not be held, or is this program.
    bool kill() const;
    // True also when there was none to hold.
    bool has_ended() const;
    // What it was started with, without its name.
    std::vector<std::u16string> arguments() const;

 private:
    pid_t process_ = 0;
    int pidfd_ = -1;
};

}  // namespace platform
