// A hold on the process of another program's window. It stays that process, whoever gets its number
// after its end.
#pragma once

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

 private:
    int pidfd_ = -1;
};

}  // namespace platform
