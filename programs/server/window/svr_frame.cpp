#include "programs/server/window/svr_frame.h"

#include <algorithm>

#include "app/common/programs/messages.h"
#include "config/setup_types.h"
#include "programs/server/window/window_operator.h"
#include "programs/server/window/workspace_panel.h"
#include "programs/server/workspace/settings/languages.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

constexpr uint32_t kMsgExit = 2076;  // like g_uExitAppMsg, from programs that register no messages

}  // namespace

SvrFrame::SvrFrame(WindowOperator& recorder)
    : FrameCmn(kServerProfile, u"IDFRM_SERVER"), recorder_(recorder) {}

// The title and size for a skin that gives none.
void SvrFrame::OnPreInit(PreInitEvent* event) {
    FrameCmn::OnPreInit(event);
    event->create->title = u"znkrostdsvr";
    event->create->rect = {0, 0, 1024, 768};
}

Panel* SvrFrame::OnNewPanel(const char16_t* name) {
    return name && Id(name) == Id(u"IDP_SVR_WORKSPACE") ? new SvrWorkspacePanel(recorder_)
                                                        : nullptr;
}

CWnd* SvrFrame::OnNewCtrl(const char16_t* name, uint32_t) {
    return name && Id(name) == Id(u"IDC_SVR_LOG_LIST") ? new_log_list() : nullptr;
}

int SvrFrame::OnKeyPress(KeyEvent* event) {
    if (event->window == m_hWnd) desktop_lock_.type_key(event->key);
    const uint32_t way_out[] = {VK_CONTROL, VK_SHIFT, VK_MENU, VK_F4};
    if (std::ranges::all_of(way_out, is_key_down)) return AppExit(0), 1;
    return FrameCmn::OnKeyPress(event);
}

// The word that locks and unlocks the desktop (DesktopLock) can be typed only while the frame
// itself has the focus. A click gives it the focus only on the title bar or the border, because a
// panel covers the rest.
int SvrFrame::OnNcMousePress(NcMouseEvent* event) {
    SetFocus();
    return FrameCmn::OnNcMousePress(event);
}

int SvrFrame::IsAppExit() {
    return !recorder_.is_running() ||
           MsgBox(LoadStringW(u"IDS_SVR_EXIT"), nullptr, MB_OKCANCEL | MB_ICONWARNING) == IDOK;
}

Param SvrFrame::OnMsgExit(Param id, Param) {
    if (IsZnAppId(id)) AppExit(0);
    return 0;
}

Param SvrFrame::OnMsgSetupChanged(Param change, Param) {
    if (type_of_setup_change(change) == kSetupLanguage) recorder_.FollowLanguage();
    return 0;
}

const MessageMap* SvrFrame::GetMessageMap() const {
    static const MessageMap map{FrameCmn::GetMessageMap(),
                                {
                                    on_message(kMsgExit, &SvrFrame::OnMsgExit),
                                    on_message(g_uUpdateSetupMsg, &SvrFrame::OnMsgSetupChanged),
                                }};
    return &map;
}

}  // namespace zn
