// Holds the process to which another program's window belongs. A process that gets the same number
// later is not mistaken for it.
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
    // True also when the process could not be held or is this program.
    bool has_ended() const;
    // The arguments with which it was started.
    std::vector<std::u16string> arguments() const;

 private:
    pid_t process_ = 0;
    int pidfd_ = -1;
};

}  // namespace platform
