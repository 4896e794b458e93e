// What each message, command and timer of the frame does.
#include "app/console/rows.h"
#include "programs/watch/frame/frame.h"
#include "programs/watch/playing/instant_recording.h"
#include "services/identity/messages.h"

namespace zn {

using F = WchFrame;

// clang-format off
const MessageMap* WchFrame::GetMessageMap() const {
    static const MessageMap map{LiveFrame::GetMessageMap(), {
        message(g_uStoppedBackup, [](F&) { GetAppSts()->SetEnableBak(1); }),

        message(kMsgRecorderAdded, [](F& f, const ipkey& key) { f.connection.on_added(key); }),
        message(kMsgLoggedIn, [](F& f, const ipkey& key) { f.connection.on_logged_in(key); }),
        message(kMsgLoginFailed, [](F& f, const ipkey&, const LoginFailure& failure) { f.connection.on_login_failed(failure); }),
        message(kMsgMediaConnected, [](F& f, const ipkey& key, const MediaConnected& media) { f.connection.on_media(key, media); }),
        message(kMsgRecorderRemoved, [](F& f, const ipkey&, AppCtx& recorder) { f.connection.on_removed(recorder); }),

        message(kMsgMediaEnded, [](F& f, std::unique_ptr<MdEnd> end, MdEndReason reason) { f.playback.on_ended(*end, reason); }),
        message(kMsgSound, [](F& f, std::unique_ptr<MdSound> sound) { f.sound.on_heard(*sound); }),

        message(kMsgViewAssigned, [](F& f) { f.views.on_changed(); f.layouts.on_assigned(); }),
    }};
    return &map;
}

// There are no commands for playing backward, stepping and seeking: they need a timeline, which this
// console does not have.
const CmdMap* WchFrame::GetCmdMap() const {
    static const CmdMap map{LiveFrame::GetCmdMap(), {
        command(kCmdLogin, [](F& f) { f.connection.log_in_or_out(); }),
        command(kCmdPlayback, [](F& f) { f.switch_to(kAppPlayback, PMS_PLB_LOGIN); }),
        command(kCmdSetup, [](F& f) { f.switch_to(kAppSetup, PMS_SET_LOGIN); }),
        command(kCmdBackupConsole, [](F& f) { f.backup.show_console(); }),
        command(kCmdInstantBackup, [](F& f) { f.backup.begin(); }),

        command(kCmdInstantRecord, [](F& f) { toggle_instant_recording(f); }),
        command(kCmdInstantPlayback, [](F& f) { f.playback.toggle(); }),
        command(kCmdStop, [](F& f) { f.playback.back_to_live(); }),
        command(kCmdBackToLive, [](F& f) { f.playback.back_to_live(); }),

        command(kCmdVolume, [](F& f, const POINT& bottom_left) { f.sound.toggle_volume(bottom_left); }),
        command(kCmdSound, [](F& f) { f.sound.follow_full_view(); }),
    }};
    return &map;
}

int WchFrame::OnTimer(TimerEvent* event) {
    switch (event->id) {
        case kTimerReplayWithSound: return playback.resume_when_stopped(), 1;
        case kTimerBackupSize: return backup.give_up(), warn(u"IDS_LOG_NO_ANSWER"), 1;
        case kTimerFirstContact: return show_connection(false), 1;
        default: return LiveFrame::OnTimer(event);
    }
}
// clang-format on

}  // namespace zn
