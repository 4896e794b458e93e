#include "upgrade/messages/window_messages.h"

namespace zn {

constinit const RegisteredMessage WM_ZNUPGREMOTE_ACCEPTED(u"WM_ZNUPGREMOTE_ACCEPTED");
constinit const RegisteredMessage WM_ZNUPGREMOTE_CONNECTED(u"WM_ZNUPGREMOTE_CONNECTED");
constinit const RegisteredMessage WM_ZNUPGREMOTE_DISCONNECTED(u"WM_ZNUPGREMOTE_DISCONNECTED");
constinit const RegisteredMessage WM_ZNUPGREMOTE_COMPLETED(u"WM_ZNUPGREMOTE_COMPLETED");
constinit const RegisteredMessage WM_ZNUPGREMOTE_VERSION(u"WM_ZNUPGREMOTE_VERSION");
constinit const RegisteredMessage WM_ZNUPGREMOTE_NOTENOUGHMEMORY(u"WM_ZNUPGREMOTE_NOTENOUGHMEMORY");

}  // namespace zn
