// What a console does to end the desktop's session and to switch the PC off.
#pragma once

namespace zn {

class PowerOff {
 public:
    // Shows the ShutdownPanel, in which a user with the right can agree to the end of the desktop
    // session.
    void ask_user();

    // For a user with the right: ends the other programs and switches the PC off. If the PC's
    // options forbid that, or the system refuses, he is sent to the desktop's menu.
    void shut_down();

 private:
    bool asking_ = false;
};

}  // namespace zn
