#include "app/panels/consoles/power_off.h"

#include "app/common/programs/messages.h"
#include "app/common/programs/programs.h"
#include "app/panels/logins/shutdown_panel.h"
#include "gui/engine/frames/frame.h"

namespace zn {

int PowerOff::may_desktop_end() const {
    if (!agreed_) post_message(HWND_BROADCAST, g_uQueryExitWinWndMsg, 0, 0);
    return agreed_;
}

void PowerOff::ask_user() {
    if (asking_ || !GetFrame() || !current_session() || !GetAppSts()->IsCurCsl()) return;
    asking_ = true;
    ShowZnApp(GetZnAppId(), GetFrame()->m_hWnd, 1);
    ShutdownPanel panel;
    panel.SetSession(current_session());
    const bool agreed = panel.DoModal() == IDOK;
    asking_ = false;
    if (agreed) shut_down();
}

void PowerOff::shut_down() {
    agreed_ = true;
    if (!ExitZnSystem(kExitShutDown, 1, GetZnAppId())) warn(u"IDS_POWER_NOT_ALLOWED");
}

}  // namespace zn
