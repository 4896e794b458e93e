// What programs say of the screen that they need.
#pragma once

namespace platform {

// Whether somebody can see windows. When not, it says so on the error output, and the program
// should end: it would run unseen, and keep the next start from opening. Who wants to run it so
// asks for it by QT_QPA_PLATFORM=offscreen.
bool find_screen();

// Whoever shows moving pictures says so with each of them, from any thread: nobody touches a PC
// that he watches, and the desktop must not darken or lock its screen meanwhile.
void keep_screen_lit();

}  // namespace platform
