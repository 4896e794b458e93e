#include "app/common/programs/messages.h"

namespace zn {

const RegisteredMessage g_uShowConsoleMsg(u"ZN_SHOW_CONSOLE_MSG");
const RegisteredMessage g_uExitAppMsg(u"ZN_EXIT_APP_MSG");
const RegisteredMessage g_uLoginMsg(u"ZN_LOGIN_APP_MSG");
const RegisteredMessage g_uPowerOffMsg(u"ZN_POWER_OFF_MSG");
const RegisteredMessage g_uQueryExitWinWndMsg(u"ZN_QUERY_EXIT_WIN_WND_MSG");
const RegisteredMessage g_uHasEditsMsg(u"ZN_HAS_EDITS_MSG");
const RegisteredMessage g_uRaiseFrameMsg(u"ZN_RAISE_FRAME_MSG");
const RegisteredMessage g_uFrameActiveMsg(u"ZN_FRAME_ACTIVE_MSG");

}  // namespace zn
