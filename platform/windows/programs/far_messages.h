// Messages to and from other programs, and to all of them.
#pragma once

#include "platform/windows/programs/mailboxes.h"
#include "platform/windows/state.h"

namespace platform::windows {

// The number that this program has among the programs of the PC. The first call makes the program
// known to the others.
uint32_t own_program();

// Whether the window is, or was, one of another program.
bool is_far(HWND window);

// False for all system messages but WM_CLOSE: some of them carry pointers, which mean nothing to
// another program.
bool may_travel(uint32_t message);

Param send_far(HWND window, uint32_t message, Param wParam, Param lParam);
bool post_far(HWND window, uint32_t message, Param wParam, Param lParam);
void send_to_all(uint32_t message, Param wParam, Param lParam);
void post_to_all(uint32_t message, Param wParam, Param lParam);

// Answers 0 in the name of the programs that have died since they were asked.
void answer_for_the_dead(Answers& answers);

}  // namespace platform::windows
