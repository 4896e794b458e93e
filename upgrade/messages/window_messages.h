// What an upgrade endpoint tells the window that it was started with. In the first four messages,
// wParam and lParam are the peer's address and port.
#pragma once

#include "services/identity/messages.h"

namespace zn {

extern const RegisteredMessage WM_ZNUPGREMOTE_ACCEPTED;
extern const RegisteredMessage WM_ZNUPGREMOTE_CONNECTED;
extern const RegisteredMessage WM_ZNUPGREMOTE_DISCONNECTED;
// At an agent a package has come; at a client its package was installed.
extern const RegisteredMessage WM_ZNUPGREMOTE_COMPLETED;
// At an agent somebody asks for the version: SetVersion answers. At a client the answer has come:
// new ipkey, new tagUptpSysInfo, both freed by the window.
extern const RegisteredMessage WM_ZNUPGREMOTE_VERSION;
// A client can't read its package, and sends it to nobody.
extern const RegisteredMessage WM_ZNUPGREMOTE_NOTENOUGHMEMORY;

}  // namespace zn
