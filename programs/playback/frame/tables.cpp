// What each command and message of the frame does.
#include "app/common/programs/messages.h"
#include "app/console/rows.h"
#include "app/panels/playback/commands.h"
#include "app/panels/shared/panel_help.h"
#include "programs/playback/copies/printing.h"
#include "programs/playback/copies/snapshot.h"
#include "programs/playback/display/zoom_ctrl.h"
#include "programs/playback/frame/messages.h"
#include "programs/playback/frame/parts.h"
#include "programs/playback/pages/workspace_panel.h"
#include "programs/playback/playing/media_news.h"

namespace zn {
namespace {

using F = PlbFrame;

template <auto operation, class... Arguments>
void tell_search_page(const Arguments&... arguments) {
    if (SearchPage* const page = GetSearchPage()) (page->*operation)(arguments...);
}

template <auto operation>
void tell_zoom_ctrl(F&) {
    const PlbWorkspacePanel* const workspace = GetWorkspacePanel();
    if (ZoomCtrl* const control = workspace ? workspace->GetCurDispCtrl() : nullptr)
        (control->*operation)();
}

void toggle_search(F&) {
    const AppSts& status = *GetAppSts();
    if (status.IsQryMode() && !status.IsPlaying() && !status.IsMoveFrame() && !status.IsReqTmln())
        tell_search_page<&SearchPage::ToggleSearch>();
}

void mark_range(F&, const utime& start, const utime& end) {
    tell_search_page<&SearchPage::SetRange>(start, end);
}

void show_sound_mark(F& f, std::unique_ptr<MdSound> sound) {
    f.GetMdDisp()->SetAudPlay({static_cast<int32_t>(sound->process), sound->camera},
                              sound->playing);
}

}  // namespace

// clang-format off
const CmdMap* PlbFrame::GetCmdMap() const {
    static const CmdMap map{ConsoleFrame::GetCmdMap(), {
        command(kCmdStop,     [](F& f) { f.player().StopPlb(); }),
        command(kCmdPlay,     [](F& f) { f.player().play(true); }),
        command(kCmdPlayBack, [](F& f) { f.player().play(false); }),
        command(kCmdStep,     [](F& f) { f.player().step(true); }),
        command(kCmdStepBack, [](F& f) { f.player().step(false); }),
        command(kCmdFirst,    [](F& f) { f.player().go_to_first(); }),
        command(kCmdLast,     [](F& f) { f.player().go_to_last(); }),
        command(kCmdGoToTime, [](F& f, const GoToTime& to) { f.player().go_to(to); }),
        command(kCmdSpeedChanged, [](F& f) { f.player().follow_speed(); }),

        command(kCmdRefreshDays,     [](F& f) { f.days().refresh_month(); }),
        command(kCmdRefreshTimeline, [](F& f) { f.days().ReqTmln(Days::kRewind); }),
        command(kCmdRefreshMonth,    [](F& f, int year, int month) { f.days().ReqRecDay(year, month); }),
        command(kCmdGoToDate,        [](F& f, const utime& date) { f.days().go_to_date(date); }),
        command(kCmdFillEvents,      [](F& f) { f.days().fill_events(); f.days().catch_up(); }),

        command(kCmdPlayback,         [](F& f) { f.views().toggle_mode(); }),
        command(kCmdSearch,           [](F& f) { f.views().toggle_mode(); }),
        command(kCmdDivision,         [](F& f, int division) { f.views().choose_division(division); }),
        command(kCmdCameraChosen,     [](F& f, int camera) { f.views().choose_camera(camera); }),
        command(kCmdShowCamera,       [](F& f, int camera) { f.views().show_camera(camera); }),
        command(kCmdAllCameras,       [](F& f) { f.views().show_selection(); }),
        command(kCmdSelectionChanged, [](F& f) { f.views().keep_a_selection(); }),
        command(kCmdDeinterlace,      [](F& f, int filter) { f.GetMdDisp()->SetDeintFilter(filter); }),
        command(kCmdFit,              tell_zoom_ctrl<&ZoomCtrl::FitToControl>),
        command(kCmdEnlarge,          tell_zoom_ctrl<&ZoomCtrl::EnlargeStep>),

        command(kCmdRangeMarked,  mark_range),
        command(kCmdToggleSearch, toggle_search),
        command(kCmdStopSearch,   [](F&, bool tell_user) { tell_search_page<&SearchPage::StopSearch>(tell_user); }),

        command(kCmdSnapshot,      [](F& f) { save_snapshot(*f.GetMdDisp()); }),
        command(kCmdPrint,         [](F& f) { print_picture(f); }),
        command(kCmdBackup,        [](F& f) { f.backup().prepare(); }),
        command(kCmdBackupConsole, [](F& f) { f.backup().show_console(); }),

        command(kCmdOpenBackupFolder, [](F& f) { f.recorders().open_backup_folder(); }),
        command(kCmdLocalRecorder,    [](F& f) { f.recorders().return_to_local(); }),
        command(kCmdWatch, [](F& f) { f.go_to_console(kAppWatch, PMS_WATCH_LOGIN); }),
        command(kCmdSetup, [](F& f) { f.go_to_console(kAppSetup, PMS_SET_LOGIN); }),
    }};
    return &map;
}

const MessageMap* PlbFrame::GetMessageMap() const {
    static const MessageMap map{ConsoleFrame::GetMessageMap(), {
        message(g_uLoginMsg,      [](F& f, Param sender, Param item) { f.recorders().follow_user(sender, item); }),
        message(g_uStoppedBackup, [](F&, Param result) { PlbBackup::tell_of_stop(result); }),

        message(kMsgPicture,   [](F&, std::unique_ptr<DecodedPicture> picture) { tell_search_page<&SearchPage::OnPicture>(*picture); }),
        message(kMsgFrameTime, [](F&, std::unique_ptr<utime> time) { tell_search_page<&SearchPage::ShowFrameTime>(*time); }),
        message(kMsgStreamEnd, [](F& f, std::unique_ptr<StreamEnd> end) { f.player().on_end(*end); }),
        message(kMsgSound,     show_sound_mark),

        message(kMsgDisplayMode,   [](F& f, int mode) { f.views().on_mode(mode); }),
        message(kMsgFullView,      [](F& f) { f.views().on_full_view(); }),
        message(kMsgDivision,      [](F& f, int, int division) { f.views().on_division(division); }),
        message(kMsgPictureFormat, [](F& f, uint32_t resolution, std::unique_ptr<UCAMID> camera) { f.views().on_format(*camera, resolution); }),

        message(kMsgLoggedIn,        [](F& f, const ipkey& key) { f.recorders().on_logged_in(key); }),
        message(kMsgLoginFailed,     [](F&, const ipkey& key, const LoginFailure& failure) { Recorders::on_login_failed(key, failure); }),
        message(kMsgRecorderAdded,   [](F&, const ipkey& key) { Recorders::on_added(key); }),
        message(kMsgCurrentChanged,  [](F& f, const ipkey& key, const ipkey& before) { f.recorders().on_current_changed(key, before); }),
        message(kMsgRecorderRemoved, [](F& f, const ipkey&, AppCtx& recorder) { f.recorders().on_removed(recorder); }),
        message(kMsgMediaConnected,  [](F& f, const ipkey& key, const MediaConnected& media) { f.recorders().on_media_connected(key, media); }),
        message(kMsgMediaStopped,    [](F& f, const ipkey& key, const MediaStopped& media) { f.player().on_stopped(key, media); }),
    }};
    return &map;
}
// clang-format on

}  // namespace zn
