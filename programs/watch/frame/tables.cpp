// Who acts on each message, command and timer of the frame.
#include "app/common/programs/messages.h"
#include "app/context/consoles/connections.h"
#include "app/panels/bars/deint_panel.h"
#include "programs/watch/cameras/instant_recording.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/recorders/news.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

// What a row's handler gets.
struct Call {
    WchFrame& frame;
    Param first, second;

    const ipkey& recorder() const { return record_of<ipkey>(first); }
};
using Handler = void (*)(Call);

MapEntry message(uint32_t number, Handler handler) {
    return {MapCall::kMessage, static_cast<int32_t>(number), 0, 0,
            [handler](CCmdTarget& frame, MapCall& call) {
                handler({dynamic_cast<WchFrame&>(frame), call.wParam, call.lParam});
            }};
}

CmdEntry command(uint32_t number, Handler handler) {
    return {number, [handler](Command& frame, const CmdParam& param) {
                handler({static_cast<WchFrame&>(frame), param.first, param.second});
            }};
}

template <class Record>
std::unique_ptr<Record> posted(Param record) {
    return std::unique_ptr<Record>(reinterpret_cast<Record*>(record));
}

void follow_format(Call c) {
    const auto camera = posted<UCAMID>(c.second);
    if (camera && *camera == c.frame.screen.full_view_camera())
        update_deint_panel(c.frame.screen.display(), low_word(c.first));
}

void show_full_view(Call c) {
    if (c.first) return c.frame.views.enlarge_view(record_of<POINT>(c.first));
    if (c.second) c.frame.views.enlarge_camera(record_of<int>(c.second));
}

}  // namespace

// clang-format off
const MessageMap* WchFrame::GetMessageMap() const {
    static const MessageMap map{FrameCmn::GetMessageMap(), {
        // Other programs
        message(g_uShowConsoleMsg, [](Call c) { if (IsZnAppId(c.first)) c.frame.reactivate(); }),
        message(g_uConnectMsg, [](Call c) { follow_connection(c.first, c.second); }),
        message(g_uDisconnectMsg, [](Call c) { follow_disconnection(c.first, c.second); }),
        message(g_uUpdateSetupMsg, [](Call c) {
            Settings::reload({uint32_t(c.second), port_of_setup_change(c.first)}, type_of_setup_change(c.first));
        }),
        message(g_uStoppedBackup, [](Call) { GetAppSts()->SetEnableBak(1); }),
        message(g_uPowerOffMsg, [](Call c) { c.frame.power_.set_agreed(c.first); }),
        message(g_uQueryExitWinWndMsg, [](Call c) { c.frame.power_.ask_user(); }),
        message(kMsgExit, [](Call c) { if (IsZnAppId(c.first)) AppExit(0); }),

        // Recorders
        message(kMsgRecorderAdded, [](Call c) { c.frame.connection.on_added(c.recorder()); }),
        message(kMsgLoggedIn, [](Call c) { c.frame.connection.on_logged_in(c.recorder()); }),
        message(kMsgLoginFailed, [](Call c) { c.frame.connection.on_login_failed(record_of<LoginFailure>(c.second)); }),
        message(kMsgMediaConnected, [](Call c) { c.frame.connection.on_media(c.recorder(), record_of<MediaConnected>(c.second)); }),
        message(kMsgRecorderRemoved, [](Call c) { c.frame.connection.on_removed(record_of<AppCtx>(c.second)); }),
        message(kMsgResponse, [](Call c) { take_news(c.frame, Response(c.first)); }),
        message(kMsgSessionEnded, [](Call c) { if (GetCtxMgr()) GetCtxMgr()->RemCtx(ipkey(c.first, c.second)); }),

        // Media processes
        message(kMsgMediaEnded, [](Call c) { c.frame.playback.on_ended(*posted<MdEnd>(c.first), c.second); }),
        message(kMsgSoundHeard, [](Call c) { c.frame.sound.on_heard(*posted<MdSound>(c.first)); }),

        // The display
        message(kMsgDisplayMode, [](Call c) { c.frame.screen.on_mode(c.first); }),
        message(kMsgShownCameras, [](Call c) { c.frame.screen.switch_media(record_of<MdsPair>(c.first)); }),
        message(kMsgViewAssigned, [](Call c) { c.frame.views.on_changed(); c.frame.layouts.on_assigned(); }),
        message(kMsgViewRemoved, [](Call c) { c.frame.views.on_changed(); }),
        message(kMsgSelection, [](Call c) { c.frame.views.on_selection(); }),
        message(kMsgDivision, [](Call c) { c.frame.views.on_paged(); }),
        message(kMsgSubPage, [](Call c) { c.frame.views.on_paged(); }),
        message(kMsgFullView, [](Call c) { c.frame.views.on_full_view(); }),
        message(kMsgLogo, [](Call c) { c.frame.sound.follow(); }),
        message(kMsgPictureFormat, follow_format),
    }};
    return &map;
}

// Playing backward, stepping and seeking go by a timeline, which this console does not have.
const CmdMap* WchFrame::GetCmdMap() const {
    static const CmdMap map{FrameCmn::GetCmdMap(), {
        command(kCmdLogin, [](Call c) { c.frame.connection.log_in_or_out(); }),
        command(kCmdPlayback, [](Call c) { c.frame.switch_to(kAppPlayback, PMS_PLB_LOGIN); }),
        command(kCmdSetup, [](Call c) { c.frame.switch_to(kAppSetup, PMS_SET_LOGIN); }),
        command(kCmdBackupConsole, [](Call c) { c.frame.backup.show_console(); }),
        command(kCmdInstantBackup, [](Call c) { c.frame.backup.begin(); }),

        command(kCmdDivision, [](Call c) { c.frame.views.divide(c.first); }),
        command(kCmdCycle, [](Call c) { c.frame.views.toggle_cycling(); }),
        command(kCmdFullScreenOn, [](Call c) { c.frame.views.set_full_screen(true); }),
        command(kCmdFullScreenOff, [](Call c) { c.frame.views.set_full_screen(false); }),
        command(kCmdFullView, show_full_view),
        command(kCmdRestoreView, [](Call c) { c.frame.views.restore(); }),
        command(kCmdDeinterlace, [](Call c) { c.frame.screen.display().SetDeintFilter(c.first); }),

        command(kCmdInstantRecord, [](Call c) { toggle_instant_recording(c.frame); }),
        command(kCmdInstantPlayback, [](Call c) { c.frame.playback.toggle(); }),
        command(kCmdStop, [](Call c) { c.frame.playback.back_to_live(); }),
        command(kCmdBackToLive, [](Call c) { c.frame.playback.back_to_live(); }),

        command(kCmdPtz, [](Call c) { c.frame.ptz.send(c.first, c.second); }),
        command(kCmdEnterPtz, [](Call c) { c.frame.ptz.toggle_mode(); }),
        command(kCmdLeavePtz, [](Call c) { c.frame.ptz.set_mode(false); }),
        command(kCmdSpotOutput, [](Call c) { c.frame.ptz.show_on_spot(c.first, c.second); }),

        command(kCmdVolume, [](Call c) { c.frame.sound.toggle_volume(record_of<POINT>(c.first)); }),
        command(kCmdSound, [](Call c) { c.frame.sound.follow_full_view(); }),
    }};
    return &map;
}

int WchFrame::OnTimer(TimerEvent* event) {
    switch (event->id) {
        case kTimerCycle: return views.cycle(), 1;
        case kTimerTakeDisplay: return screen.take_back(), 1;
        case kTimerSweep: return sweep_lost_recorder(), 1;
        case kTimerEventView: return views.end_event_view(), 1;
        case kTimerReplayWithSound: return playback.resume_when_stopped(), 1;
        case kTimerLens: return keypad.stop_lens(), 1;
        case kTimerBackupSize: return backup.give_up(), 1;
        case kTimerFirstContact: return screen.show_connection(false), 1;
        default: return FrameCmn::OnTimer(event);
    }
}
// clang-format on

}  // namespace zn
