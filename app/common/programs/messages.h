// What the frames of one PC tell each other, beside the messages of services/identity/messages.h.
#pragma once

#include "services/identity/messages.h"

namespace zn {

// To a frame that has just been raised. wParam: its application id.
extern const RegisteredMessage g_uShowConsoleMsg;
// wParam: the application id of the program that is to end.
extern const RegisteredMessage g_uExitAppMsg;
// A console has another user. wParam: its application id; lParam: an IpcLogin's number, or -1.
extern const RegisteredMessage g_uLoginMsg;
// wParam: 1 when the user has agreed that the PC goes down.
extern const RegisteredMessage g_uPowerOffMsg;
// The desktop session is to end. wParam: 0 for the console in front, 1 for any. It answers 1 when
// it asks its user.
extern const RegisteredMessage g_uQueryExitWinWndMsg;

// To the setup console: whether somebody is changing settings there, which go with his login.
extern const RegisteredMessage g_uHasEditsMsg;

// FrameCmn's own. To one frame: show yourself. It answers 1 when it does.
extern const RegisteredMessage g_uRaiseFrameMsg;
// wParam: the thread of the frame that is about to become active.
extern const RegisteredMessage g_uFrameActiveMsg;

}  // namespace zn
