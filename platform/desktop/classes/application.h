// The application object of a program with windows, and the loop that serves them.
#pragma once

#include "platform/desktop/classes/wnd.h"

namespace platform {

class CWinApp : public CCmdTarget {
 public:
    CWinApp();  // it is the application from now on
    ~CWinApp() override;

    // All of a program: InitInstance, the loop if that succeeded, ExitInstance. Returns the exit
    // code.
    int Main(int argc, char** argv);

    virtual bool InitInstance() { return true; }
    // Returns the exit code that came with WM_QUIT.
    virtual int ExitInstance() { return exit_code_; }

    // Called for a window that is gone. If it was the main window, Main ends.
    void forget_window(const CWnd* window);

    CWnd* m_pMainWnd = nullptr;
    // Without the program's own name.
    std::vector<std::u16string> arguments;

 private:
    bool running_ = false;
    int exit_code_ = 0;
};

CWinApp* application();  // null while there is none
CWnd* main_window();

// Delivers a message that was taken: offers it to PreTranslateMessage of its window, of each window
// above that and last of the main window. Unless one of them keeps it, translates and dispatches
// it.
void deliver_message(MSG& message);

// Serves the thread's windows until `done` holds, with the idle update whenever the queue runs dry.
// False when WM_QUIT has ended it; the loop around this one then gets WM_QUIT, too.
bool run_loop_until(const std::function<bool()>& done);

// Serves what waits, without waiting for more.
void run_pending_messages();

// Sends WM_IDLEUPDATECMDUI to the thread's visible top-level windows and all in them.
void update_idle_windows();

}  // namespace platform
