// Messages between the frames of one PC. More of them are in services/identity/messages.h.
#pragma once

#include "services/identity/messages.h"

namespace zn {

// Sent to a frame that has just been raised. wParam: its application id.
extern const RegisteredMessage g_uShowConsoleMsg;
// wParam: the application id of the program that is to end.
extern const RegisteredMessage g_uExitAppMsg;
// A console has another user. wParam: its application id; lParam: an IpcLogin's number, or -1 for
// the guest.
extern const RegisteredMessage g_uLoginMsg;
// wParam: 1 when the user has agreed to the end of the desktop session, 0 to withdraw his consent.
extern const RegisteredMessage g_uPowerOffMsg;
// Asks a console whether the desktop session may end. wParam: 0 when only the console in front
// shall ask its user, 1 when any may. The console answers 1 when it asks its user.
extern const RegisteredMessage g_uQueryExitWinWndMsg;

// Asks the setup console whether its user has changed settings that are not saved yet. They are
// lost when he logs out.
extern const RegisteredMessage g_uHasEditsMsg;

// Sent by ShowZnApp: asks one frame to show itself. The frame answers 1 when it does.
extern const RegisteredMessage g_uRaiseFrameMsg;
// wParam: the thread of the frame that is about to become active.
extern const RegisteredMessage g_uFrameActiveMsg;

}  // namespace zn
