// What programs ask of the screen, and tell it.
#pragma once

namespace platform {

// Whether somebody can see windows. If not, this says so on the error output, and the program
// should end: it would run unseen, and the next start would find it running and open no window.
// QT_QPA_PLATFORM=offscreen runs a program unseen on purpose.
bool find_screen();

// Called for each moving picture that is shown, from any thread. Somebody who only watches doesn't
// touch the PC, and the desktop must not darken or lock the screen meanwhile.
void keep_screen_lit();

}  // namespace platform
