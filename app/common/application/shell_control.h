// A program's line to a shell that owns the desktop of a recorder PC. The suite brings no such
// shell: none is ever found, so programs show their own frames and nothing is told to anybody.
#pragma once

namespace zn {

class ZnShl {
 public:
    enum Type { kRecorder = 2, kConsole = 3 };

    virtual ~ZnShl() = default;

    // Results are 1 when the shell has heard it.
    int Start(Type) { return 0; }
    void Stop() {}
    int IsStarted() const { return 0; }
    int RspShl() { return 0; }  // the program has finished starting
    int SetShlTopMost(int) { return 0; }
    int ExitWin() { return 0; }  // the shell shall end the desktop session
};

}  // namespace zn
