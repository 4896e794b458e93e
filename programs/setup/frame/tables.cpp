// Who acts on each message and command of the frame, and the classes of its bars.
#include "programs/setup/frame/tables.h"

#include "app/common/keyboard/keyboard.h"
#include "app/common/programs/messages.h"
#include "app/console/rows.h"
#include "app/context/consoles/connections.h"
#include "app/context/consoles/logins.h"
#include "app/panels/shared/panel_help.h"
#include "programs/setup/bars/bottom_panel.h"
#include "programs/setup/bars/camera_bar.h"
#include "programs/setup/bars/category_panels.h"
#include "programs/setup/bars/workspace_panel.h"
#include "programs/setup/frame/frame.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {
namespace {

using F = SetupFrame;

void on_added(F& f, const ipkey& key) {
    const AppCtx* const recorder = GetCtxMgr()->GetCtx(key);
    if (!recorder || !recorder->IsLocalSvr()) return;
    GetCtxMgr()->SetCurKey(key);
    f.show_connection(true);
}

void on_logged_in(F& f, const ipkey& key) {
    const AppCtx* const recorder = GetCtxMgr()->GetCtx(key);
    if (!recorder) return;
    f.hear(*recorder);
    recorder->GetSession()->GetSvrInfo();
    recorder->GetSession()->SetAskFlags(kAskCameras, kAskReplace);
    announce_connection(*recorder);
    f.keypad.report_top_app();
}

void on_removed(F& f, const ipkey&, AppCtx& recorder) {
    f.preview.on_removed(recorder);
    if (&recorder == current_ctx()) f.show_connection(false);
}

// Takes the new user, and takes away all rights until his own have come: the recorder itself lets
// this program do everything. When the recorder has restarted, the watch console names the same
// user once more; then nothing changes.
void follow_user(F& f, Param sender, Param item) {
    const AppCtx* const local = GetCtxMgr() ? GetCtxMgr()->GetLocalCtx() : nullptr;
    const std::u16string before = local ? local->GetId() : u"";
    AppCtx* const recorder = follow_login(sender, item);
    if (!recorder || recorder->GetId() == before) return;
    recorder->SetUserPms(Bitmask256());
    if (SetupPanel* const page = GetCurPage()) page->OnUserPms();
    f.preview.follow();
}

void hand_picture(F& f, std::unique_ptr<TakenPicture> taken) {
    SetupPanel* const page = GetCurPage();
    if (page && f.preview.is_awaited(taken->picture)) page->OnPicture(taken->picture);
}

constexpr PanelRow kPanels[] = {
    {u"IDP_MAINCTG", make_panel<MainCtgPanel>}, {u"IDP_SUBCTG", make_panel<SubCtgPanel>},
    {u"IDP_BOTTOM", make_panel<BottomPanel>},   {u"IDP_WORKSPACE", make_panel<WorkspacePanel>},
    {u"IDP_CAM", make_panel<EmptyPanel>},       {u"IDP_CAM_BTN", make_panel<CamBtnPanel>},
};

}  // namespace

std::span<const PanelRow> setup_panels() { return kPanels; }

// clang-format off
const MessageMap* SetupFrame::GetMessageMap() const {
    static const MessageMap map{ConsoleFrame::GetMessageMap(), {
        message(g_uLoginMsg, follow_user),
        on_message(g_uHasEditsMsg, &SetupFrame::OnMsgHasEdits),

        message(kMsgRecorderAdded, on_added),
        message(kMsgLoggedIn, on_logged_in),
        message(kMsgLoginFailed, [](F& f, const ipkey&, const LoginFailure& failure) { f.MsgBox(login_failure_text(failure).c_str(), nullptr, MB_ICONERROR); }),
        message(kMsgMediaConnected, [](F& f) { f.preview.follow(); }),
        message(kMsgRecorderRemoved, on_removed),

        message(kMsgPictureTaken, hand_picture),
    }};
    return &map;
}

const CmdMap* SetupFrame::GetCmdMap() const {
    static const CmdMap map{ConsoleFrame::GetCmdMap(), {
        command(kCmdNavigate, [](F& f, int main, int sub) { f.Navigate(main, sub); }),

        command(kCmdOk, [](F&) { AppExit(1); }),
        command(kCmdCancel, [](F& f) { f.cancel(); }),
        command(kCmdApply, [](F& f) { f.apply(); }),
        command(kCmdKeyboard, [](F&) { ShowVKeyboard(); }),

        command(kCmdWatch, [](F& f) { f.switch_to(kAppWatch); }),
        command(kCmdPlayback, [](F& f) { f.switch_to(kAppPlayback); }),
        command(kCmdBackupConsole, [](F& f) { f.switch_to(kAppBackup); }),
    }};
    return &map;
}
// clang-format on

}  // namespace zn
