// For programs that are nothing without their window.
#pragma once

namespace platform {

// Whether somebody can see windows. When not, it says so on the error output, and the program
// should end: it would run unseen, and keep the next start from opening. Who wants to run it so
// asks for it by QT_QPA_PLATFORM=offscreen.
bool find_screen();

}  // namespace platform
