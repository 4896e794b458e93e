// Who acts on each message, command and timer of the frame.
#include "app/console/rows.h"
#include "app/panels/bars/deint_panel.h"
#include "programs/watch/cameras/instant_recording.h"
#include "programs/watch/frame/frame.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

using F = WchFrame;

void follow_format(F& f, uint32_t resolution, std::unique_ptr<UCAMID> camera) {
    if (*camera == f.screen.full_view_camera())
        update_deint_panel(f.screen.display(), low_word(resolution));
}

void show_full_view(F& f, const POINT* on_screen, const int* camera) {
    if (on_screen) return f.views.enlarge_view(*on_screen);
    if (camera) f.views.enlarge_camera(*camera);
}

}  // namespace

// clang-format off
const MessageMap* WchFrame::GetMessageMap() const {
    static const MessageMap map{ConsoleFrame::GetMessageMap(), {
        message(g_uStoppedBackup, [](F&) { GetAppSts()->SetEnableBak(1); }),

        message(kMsgRecorderAdded, [](F& f, const ipkey& key) { f.connection.on_added(key); }),
        message(kMsgLoggedIn, [](F& f, const ipkey& key) { f.connection.on_logged_in(key); }),
        message(kMsgLoginFailed, [](F& f, const ipkey&, const LoginFailure& failure) { f.connection.on_login_failed(failure); }),
        message(kMsgMediaConnected, [](F& f, const ipkey& key, const MediaConnected& media) { f.connection.on_media(key, media); }),
        message(kMsgRecorderRemoved, [](F& f, const ipkey&, AppCtx& recorder) { f.connection.on_removed(recorder); }),

        message(kMsgMediaEnded, [](F& f, std::unique_ptr<MdEnd> end, MdEndReason reason) { f.playback.on_ended(*end, reason); }),
        message(kMsgSound, [](F& f, std::unique_ptr<MdSound> sound) { f.sound.on_heard(*sound); }),

        message(kMsgDisplayMode, [](F& f, int mode) { f.screen.on_mode(mode); }),
        message(kMsgShownCameras, [](F& f, const MdsPair& change) { f.screen.switch_media(change); }),
        message(kMsgViewAssigned, [](F& f) { f.views.on_changed(); f.layouts.on_assigned(); }),
        message(kMsgViewRemoved, [](F& f) { f.views.on_changed(); }),
        message(kMsgSelection, [](F& f) { f.views.on_selection(); }),
        message(kMsgDivision, [](F& f) { f.views.on_paged(); }),
        message(kMsgSubPage, [](F& f) { f.views.on_paged(); }),
        message(kMsgFullView, [](F& f) { f.views.on_full_view(); }),
        message(kMsgLogo, [](F& f) { f.sound.follow(); }),
        message(kMsgPictureFormat, follow_format),
    }};
    return &map;
}

// Playing backward, stepping and seeking go by a timeline, which this console does not have.
const CmdMap* WchFrame::GetCmdMap() const {
    static const CmdMap map{ConsoleFrame::GetCmdMap(), {
        command(kCmdLogin, [](F& f) { f.connection.log_in_or_out(); }),
        command(kCmdPlayback, [](F& f) { f.switch_to(kAppPlayback, PMS_PLB_LOGIN); }),
        command(kCmdSetup, [](F& f) { f.switch_to(kAppSetup, PMS_SET_LOGIN); }),
        command(kCmdBackupConsole, [](F& f) { f.backup.show_console(); }),
        command(kCmdInstantBackup, [](F& f) { f.backup.begin(); }),

        command(kCmdDivision, [](F& f, int division) { f.views.divide(division); }),
        command(kCmdCycle, [](F& f) { f.views.toggle_cycling(); }),
        command(kCmdFullScreenOn, [](F& f) { f.views.set_full_screen(true); }),
        command(kCmdFullScreenOff, [](F& f) { f.views.set_full_screen(false); }),
        command(kCmdFullView, show_full_view),
        command(kCmdRestoreView, [](F& f) { f.views.restore(); }),
        command(kCmdDeinterlace, [](F& f, int filter) { f.screen.display().SetDeintFilter(filter); }),

        command(kCmdInstantRecord, [](F& f) { toggle_instant_recording(f); }),
        command(kCmdInstantPlayback, [](F& f) { f.playback.toggle(); }),
        command(kCmdStop, [](F& f) { f.playback.back_to_live(); }),
        command(kCmdBackToLive, [](F& f) { f.playback.back_to_live(); }),

        command(kCmdPtz, [](F& f, Param order, Param value) { f.ptz.send(order, value); }),
        command(kCmdEnterPtz, [](F& f) { f.ptz.toggle_mode(); }),
        command(kCmdLeavePtz, [](F& f) { f.ptz.set_mode(false); }),
        command(kCmdSpotOutput, [](F& f, int output, bool on) { f.ptz.show_on_spot(output, on); }),

        command(kCmdVolume, [](F& f, const POINT& bottom_left) { f.sound.toggle_volume(bottom_left); }),
        command(kCmdSound, [](F& f) { f.sound.follow_full_view(); }),
    }};
    return &map;
}

int WchFrame::OnTimer(TimerEvent* event) {
    switch (event->id) {
        case kTimerCycle: return views.cycle(), 1;
        case kTimerTakeDisplay: return screen.take_back(), 1;
        case kTimerEventView: return views.end_event_view(), 1;
        case kTimerReplayWithSound: return playback.resume_when_stopped(), 1;
        case kTimerLens: return keypad.stop_lens(), 1;
        case kTimerBackupSize: return backup.give_up(), 1;
        case kTimerFirstContact: return screen.show_connection(false), 1;
        default: return ConsoleFrame::OnTimer(event);
    }
}
// clang-format on

}  // namespace zn
