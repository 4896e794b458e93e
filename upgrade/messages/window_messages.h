// What an upgrade endpoint tells the window that it was started with. In the first four messages,
// wParam and lParam are the peer's address and port.
#pragma once

#include "services/identity/messages.h"

namespace zn {

extern const RegisteredMessage WM_ZNUPGREMOTE_ACCEPTED;
extern const RegisteredMessage WM_ZNUPGREMOTE_CONNECTED;
extern const RegisteredMessage WM_ZNUPGREMOTE_DISCONNECTED;
// Tells an agent's window that a package has arrived, and a client's window that a recorder has
// installed the package.
extern const RegisteredMessage WM_ZNUPGREMOTE_COMPLETED;
// Tells an agent's window that a client asks for the version, which SetVersion() answers. Tells a
// client's window the answer: wParam is a new ipkey and lParam a new tagUptpSysInfo, and the window
// frees both.
extern const RegisteredMessage WM_ZNUPGREMOTE_VERSION;
// A client can't read its package, and sends it to nobody.
extern const RegisteredMessage WM_ZNUPGREMOTE_NOTENOUGHMEMORY;

}  // namespace zn
