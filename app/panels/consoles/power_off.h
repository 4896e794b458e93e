// A console keeps its desktop from ending until a user with the right has agreed.
#pragma once

namespace zn {

class PowerOff {
 public:
    // For OnQueryExitWin. A refusal has the console in front ask its user.
    int may_desktop_end() const;
    // For g_uQueryExitWinWndMsg: the ShutdownPanel, and what follows it.
    void ask_user();
    // For g_uPowerOffMsg.
    void set_agreed(bool agreed) { agreed_ = agreed; }

    // Ends the other programs and switches the PC off, or tells that its options forbid that.
    void shut_down();

 private:
    bool agreed_ = false, asking_ = false;
};

}  // namespace zn
