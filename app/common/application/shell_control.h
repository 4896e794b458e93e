// A program's connection to a shell that owns the desktop of a recorder PC. The suite brings no
// such shell, so none is ever found: programs show their own frames, and these calls do nothing.
#pragma once

namespace zn {

class ZnShl {
 public:
    enum Type { kRecorder = 2, kConsole = 3 };

    virtual ~ZnShl() = default;

    // Results are 1 when a shell has received the call.
    int Start(Type) { return 0; }
    void Stop() {}
    int IsStarted() const { return 0; }
    int RspShl() { return 0; }  // the program has finished starting
    int SetShlTopMost(int) { return 0; }
    int ExitWin() { return 0; }  // asks the shell to end the desktop session
};

}  // namespace zn
