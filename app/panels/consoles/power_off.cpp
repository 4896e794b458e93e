#include "app/panels/consoles/power_off.h"

#include "app/common/programs/messages.h"
#include "app/common/programs/programs.h"
#include "app/panels/consoles/unsaved_settings.h"
#include "app/panels/logins/shutdown_panel.h"
#include "gui/engine/frames/frame.h"

namespace zn {
namespace {

// Lets the user choose in the desktop's menu, because only he knows whether he wants to log out, to
// restart or to switch off.
void leave_it_to_desktop() {
    post_message(HWND_BROADCAST, g_uPowerOffMsg, 1, 0);
    warn(u"IDS_POWER_IN_MENU", MB_ICONINFORMATION);
}

}  // namespace

void PowerOff::ask_user() {
    if (asking_ || !GetFrame() || !current_session()) return;
    asking_ = true;
    ShowZnApp(GetZnAppId(), GetFrame()->m_hWnd, 1);
    ShutdownPanel panel;
    if (panel.DoModal() == IDOK && may_lose_settings()) leave_it_to_desktop();
    asking_ = false;
}

void PowerOff::shut_down() {
    if (!ExitZnSystem(kExitShutDown, 1, GetZnAppId())) leave_it_to_desktop();
}

}  // namespace zn
