// Who does what at each command and message of the frame.
#include "app/common/programs/messages.h"
#include "app/context/consoles/connections.h"
#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "programs/playback/copies/printing.h"
#include "programs/playback/copies/snapshot.h"
#include "programs/playback/display/zoom_ctrl.h"
#include "programs/playback/frame/messages.h"
#include "programs/playback/frame/parts.h"
#include "programs/playback/frame/responses.h"
#include "programs/playback/pages/workspace_panel.h"
#include "programs/playback/playing/media_news.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

// What a handler is given.
struct Call {
    PlbFrame& frame;
    Param first, second;

    const ipkey& key() const { return record_of<ipkey>(first); }
    // A record that was posted with it.
    template <class Record>
    std::unique_ptr<Record> take(Param record) const {
        return std::unique_ptr<Record>(reinterpret_cast<Record*>(record));
    }
};
using Handler = void (*)(const Call&);

CmdEntry command(uint32_t id, Handler handle) {
    return {id, [handle](Command& frame, const CmdParam& param) {
                handle({static_cast<PlbFrame&>(frame), param.first, param.second});
            }};
}

MapEntry message(uint32_t id, Handler handle) {
    return {MapCall::kMessage, static_cast<int32_t>(id), 0, 0,
            [handle](CCmdTarget& frame, MapCall& call) {
                handle({static_cast<PlbFrame&>(frame), call.wParam, call.lParam});
            }};
}

template <auto operation, class... Arguments>
void tell_search_page(const Arguments&... arguments) {
    if (SearchPage* const page = GetSearchPage()) (page->*operation)(arguments...);
}

template <auto operation>
void tell_zoom_ctrl(const Call&) {
    const PlbWorkspacePanel* const workspace = GetWorkspacePanel();
    if (ZoomCtrl* const control = workspace ? workspace->GetCurDispCtrl() : nullptr)
        (control->*operation)();
}

void toggle_search(const Call&) {
    const AppSts& status = *GetAppSts();
    if (status.IsQryMode() && !status.IsPlaying() && !status.IsMoveFrame() && !status.IsReqTmln())
        tell_search_page<&SearchPage::ToggleSearch>();
}

void mark_range(const Call& c) {
    tell_search_page<&SearchPage::SetRange>(record_of<utime>(c.first), record_of<utime>(c.second));
}

void show_sound_mark(const Call& c) {
    const auto sound = c.take<MdSound>(c.first);
    c.frame.GetMdDisp()->SetAudPlay({static_cast<int32_t>(sound->process), sound->camera},
                                    sound->playing);
}

void exit_if_meant(const Call& c) {
    if (IsZnAppId(static_cast<uint32_t>(c.first))) AppExit(0);
}

}  // namespace

// clang-format off
const CmdMap* PlbFrame::GetCmdMap() const {
    static const CmdMap map{FrameCmn::GetCmdMap(), {
        command(kCmdStop,     [](auto& c) { c.frame.player().StopPlb(); }),
        command(kCmdPlay,     [](auto& c) { c.frame.player().play(true); }),
        command(kCmdPlayBack, [](auto& c) { c.frame.player().play(false); }),
        command(kCmdStep,     [](auto& c) { c.frame.player().step(true); }),
        command(kCmdStepBack, [](auto& c) { c.frame.player().step(false); }),
        command(kCmdFirst,    [](auto& c) { c.frame.player().go_to_first(); }),
        command(kCmdLast,     [](auto& c) { c.frame.player().go_to_last(); }),
        command(kCmdGoToTime, [](auto& c) { c.frame.player().go_to(record_of<GoToTime>(c.first)); }),
        command(kCmdSpeedChanged, [](auto& c) { c.frame.player().follow_speed(); }),

        command(kCmdRefreshDays,     [](auto& c) { c.frame.days().refresh_month(); }),
        command(kCmdRefreshTimeline, [](auto& c) { c.frame.days().ReqTmln(Days::kRewind); }),
        command(kCmdRefreshMonth,    [](auto& c) { c.frame.days().ReqRecDay(c.first, c.second); }),
        command(kCmdGoToDate,        [](auto& c) { c.frame.days().go_to_date(record_of<utime>(c.first)); }),
        command(kCmdFillEvents,      [](auto& c) { c.frame.days().fill_events(); }),

        command(kCmdPlayback,         [](auto& c) { c.frame.views().toggle_mode(); }),
        command(kCmdSearch,           [](auto& c) { c.frame.views().toggle_mode(); }),
        command(kCmdDivision,         [](auto& c) { c.frame.views().choose_division(c.first); }),
        command(kCmdCameraChosen,     [](auto& c) { c.frame.views().choose_camera(c.first); }),
        command(kCmdAllCameras,       [](auto& c) { c.frame.views().show_selection(); }),
        command(kCmdSelectionChanged, [](auto& c) { c.frame.views().keep_a_selection(); }),
        command(kCmdDeinterlace,      [](auto& c) { c.frame.GetMdDisp()->SetDeintFilter(c.first); }),
        command(kCmdFit,              tell_zoom_ctrl<&ZoomCtrl::FitToControl>),
        command(kCmdEnlarge,          tell_zoom_ctrl<&ZoomCtrl::EnlargeStep>),

        command(kCmdRangeMarked,  mark_range),
        command(kCmdToggleSearch, toggle_search),
        command(kCmdStopSearch,   [](auto& c) { tell_search_page<&SearchPage::StopSearch>(c.first); }),

        command(kCmdSnapshot,      [](auto& c) { save_snapshot(*c.frame.GetMdDisp()); }),
        command(kCmdPrint,         [](auto& c) { print_picture(c.frame); }),
        command(kCmdBackup,        [](auto& c) { c.frame.backup().prepare(); }),
        command(kCmdBackupConsole, [](auto& c) { c.frame.backup().show_console(); }),

        command(kCmdOpenBackupFolder, [](auto& c) { c.frame.recorders().open_backup_folder(); }),
        command(kCmdLocalRecorder,    [](auto& c) { c.frame.recorders().return_to_local(); }),
        command(kCmdWatch, [](auto& c) { c.frame.go_to_console(kAppWatch, PMS_WATCH_LOGIN); }),
        command(kCmdSetup, [](auto& c) { c.frame.go_to_console(kAppSetup, PMS_SET_LOGIN); }),
    }};
    return &map;
}

const MessageMap* PlbFrame::GetMessageMap() const {
    static const MessageMap map{FrameCmn::GetMessageMap(), {
        message(g_uShowConsoleMsg,     [](auto& c) { c.frame.OnShowConsole(c.first); }),
        message(g_uConnectMsg,         [](auto& c) { follow_connection(c.first, c.second); }),
        message(g_uDisconnectMsg,      [](auto& c) { follow_disconnection(c.first, c.second); }),
        message(g_uLoginMsg,           [](auto& c) { c.frame.recorders().follow_user(c.first, c.second); }),
        message(g_uUpdateSetupMsg,     [](auto& c) { on_setup_changed(c.first, c.second); }),
        message(g_uStoppedBackup,      [](auto& c) { PlbBackup::tell_of_stop(c.first); }),
        message(g_uPowerOffMsg,        [](auto& c) { c.frame.parts_->power.set_agreed(c.first); }),
        message(g_uQueryExitWinWndMsg, [](auto& c) { c.frame.parts_->power.ask_user(); }),
        message(kMsgExit,              exit_if_meant),

        message(kMsgPicture,   [](const Call& c) { tell_search_page<&SearchPage::OnPicture>(*c.take<DecodedPicture>(c.first)); }),
        message(kMsgFrameTime, [](const Call& c) { tell_search_page<&SearchPage::ShowFrameTime>(*c.take<utime>(c.first)); }),
        message(kMsgStreamEnd, [](const Call& c) { c.frame.player().on_end(*c.take<StreamEnd>(c.first)); }),
        message(kMsgSound,     show_sound_mark),

        message(kMsgDisplayMode,   [](auto& c) { c.frame.views().on_mode(c.first); }),
        message(kMsgFullView,      [](auto& c) { c.frame.views().on_full_view(c.second); }),
        message(kMsgDivision,      [](auto& c) { c.frame.views().on_division(c.second); }),
        message(kMsgPictureFormat, [](const Call& c) { c.frame.views().on_format(*c.take<UCAMID>(c.second), c.first); }),

        message(kMsgResponse,     [](auto& c) { on_response(c.frame, Response(c.first)); }),
        message(kMsgSessionEnded, [](auto& c) { if (GetCtxMgr()) GetCtxMgr()->RemCtx(ipkey(c.first, c.second)); }),

        message(kMsgLoggedIn,        [](auto& c) { c.frame.recorders().on_logged_in(c.key()); }),
        message(kMsgLoginFailed,     [](auto& c) { Recorders::on_login_failed(c.key(), record_of<LoginFailure>(c.second)); }),
        message(kMsgRecorderAdded,   [](auto& c) { Recorders::on_added(c.key()); }),
        message(kMsgCurrentChanged,  [](auto& c) { c.frame.recorders().on_current_changed(c.key()); }),
        message(kMsgRecorderRemoved, [](auto& c) { c.frame.recorders().on_removed(record_of<AppCtx>(c.second)); }),
        message(kMsgMediaConnected,  [](auto& c) { c.frame.recorders().on_media_connected(c.key(), record_of<MediaConnected>(c.second)); }),
        message(kMsgMediaStopped,    [](auto& c) { c.frame.player().on_stopped(c.key(), record_of<MediaStopped>(c.second)); }),
    }};
    return &map;
}
// clang-format on

}  // namespace zn
