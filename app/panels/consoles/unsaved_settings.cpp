#include "app/panels/consoles/unsaved_settings.h"

#include "app/common/programs/messages.h"
#include "app/common/programs/programs.h"
#include "app/panels/shared/panel_help.h"

namespace zn {

bool may_lose_settings() {
    const HWND setup = GetZnAppFrameWnd(GetZnAppId(kAppSetup));
    return !setup || !send_message(setup, g_uHasEditsMsg, 0, 0) ||
           warn(u"IDS_SETTINGS_LOST", MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
}

}  // namespace zn
