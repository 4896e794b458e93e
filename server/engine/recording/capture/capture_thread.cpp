#include "server/engine/recording/capture/capture_thread.h"

#include <utility>

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "media/base/video_formats.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/context/states/audio_table.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/devices/spot/spot_monitor.h"
#include "server/engine/recording/capture/stamps.h"
#include "server/engine/recording/writing/recordings.h"
#include "server/engine/recording/writing/sound_recorder.h"
#include "server/engine/scheduling/scheduler.h"
#include "services/time/trusted_clock.h"

namespace zn {

namespace {

using platform::FrameDescriptor;

constexpr int kLookEvery = 100;  // ms
// The ms to wait for the board, which usually gives a picture every 100 ms. A wait of 100 ms would
// end just as a picture comes, and this thread would have to wait once more, for the board's lock.
constexpr int kLongestWait = 150;
constexpr int64_t kLongestSilence = 2000;
constexpr utime kCriticalStep = kHour;

}  // namespace

CaptureThread::CaptureThread(DvrSvrCtx& context, Recordings& recordings, PictureQueue& pictures,
                             SoundRecorder& sound)
    : context_(context),
      board_(*context.capture().board()),
      recordings_(recordings),
      pictures_(pictures),
      sound_(sound),
      live_(context),
      // The newest recording's time, to notice a clock that has stepped back while the recorder was
      // off, as by a dead battery.
      last_time_(context.store().LastRecorded()),
      clock_changes_(recordings.clock_changes()) {
    thread_.Post([this] { Run(); });
}

void CaptureThread::Run() {
    for (int64_t watched = 0; !thread_.stopping();) {
        board_.WaitFrames(kLongestWait);
        live_.ServeLocalConsoles();
        // Read before the board is asked, so that no camera seems silent only because this thread
        // is late.
        const int64_t now = hqtime_now_ms();
        for (platform::FrameBatch batch; board_.GetFrames(&batch) >= 0;) Take(batch);
        if (now - watched >= kLookEvery) WatchCameras(watched = now);
    }
}

void CaptureThread::Take(platform::FrameBatch batch) {
    const int64_t now = hqtime_now_ms();
    const utime steady_start = ReadClock();
    for (const FrameDescriptor& frame : batch) {
        if (frame.kind == FrameDescriptor::Kind::kAudio) {
            sound_.RecordAudio(frame.data, steady_start + frame.turn, clock_changes_);
        } else {
            TakePicture(frame, steady_start + frame.turn, now);
            board_.ReleaseFrame(frame.channel, frame.data);
        }
    }
}

// The time at which the steady clock stood at 0. The two clocks are read one right after the other,
// because a delay between them would make the pictures' times wrong.
utime CaptureThread::ReadClock() {
    // A step that the recorder makes itself is in the log already.
    const int changes = recordings_.clock_changes();
    const bool intended = std::exchange(clock_changes_, changes) != changes ||
                          context_.store().GetThrPausebyTimeRolbak();
    const utime now = trusted_now();
    const utime steady_start = now - hqtime_now_ms();
    const utime step = std::exchange(last_time_, now) - now;
    if (step > kClockJitter && !intended) {
        const bool far = step > kCriticalStep;
        context_.log().WriteLog(
            far ? kLogCritical : kLogNormal, kLogSystem,
            u"the clock stepped back by %I64d s. the times of recordings run ahead of it until it "
            u"has caught up.%s",
            (step + kSecond / 2) / kSecond,
            far ? u" to end that, set the clock with a console, and have it delete what was "
                  u"recorded after the new time."
                : u"");
    }
    return steady_start;
}

void CaptureThread::TakePicture(const FrameDescriptor& frame, utime time, int64_t now) {
    const SIZE size = picture_size(frame, context_.capture().GetVidFmt() == kVideoPal);
    if (size.cx == 0) return;
    Camera& camera = cameras_[frame.channel];
    camera.arrived = now;
    if (!fields_.Completes(frame, size, now)) return;
    // Tells of the signal first, so that the first picture after a loss is recorded.
    const Signal signal = frame.off        ? Signal::kOff
                          : frame.starting ? Signal::kStarting
                          : frame.lost     ? Signal::kLost
                                           : Signal::kPresent;
    if (std::exchange(camera.signal, signal) != signal) ReportSignal(frame.channel, signal);

    camera.stamp = next_stamp(camera.stamp, time);
    const uint16_t resolution = with_shape(resolution_code(size), frame.scene);
    CapturedPicture picture{frame.channel, camera.stamp, clock_changes_, resolution, {}};
    if (!frame.lost) picture.pixels = fields_.Join(frame, size);
    live_.Show(picture);
    if (!Repeats(camera, frame)) HandOn(std::move(picture));
}

// Whether to leave a picture out: the board gives a camera's last picture again while there is no
// new one, and of these one a second is enough.
bool CaptureThread::Repeats(Camera& camera, const FrameDescriptor& frame) {
    constexpr int64_t kEnough = 1000;
    const bool is_old = std::exchange(camera.picture, frame.owner) == frame.owner;
    if (!frame.lost && is_old && camera.arrived - camera.handed_on < kEnough) return true;
    camera.handed_on = camera.arrived;
    return false;
}

// Gives the record thread each picture that is due, with the scheduler's order. While a camera is
// not to be recorded, its pictures go there without pixels, because the first of them ends the
// recording.
void CaptureThread::HandOn(CapturedPicture picture) {
    SchdStatus1& scheduler = *context_.scheduler();
    const int camera = picture.camera;
    RecordOrder& order = picture.order;
    if (picture.pixels) {
        order.type = scheduler.GetCurRecType(camera, picture.pixels.get(), picture.resolution,
                                             picture.time, order.source);
        order.quality = scheduler.GetQuality(camera);
        order.watermark = context_.store().watermark;
    }
    if (order.type == kRecNotDue) return;
    const bool wanted = order.type != kRecNone;
    if (!wanted) picture.pixels.reset();
    if (!pictures_.Push(std::move(picture)) && wanted) {
        recordings_.CountLost(camera, 1, Recordings::kRecordThread);
    }
}

void CaptureThread::ReportSignal(int camera, Signal signal) {
    const bool starting = signal == Signal::kStarting, present = signal == Signal::kPresent;
    const bool lost = signal == Signal::kLost || starting;
    context_.states().SetCamState(camera, kCameraVideoLoss, lost);
    context_.states().SetInputOff(camera, signal == Signal::kOff);
    context_.UpdateCameraStates();
    context_.capture().SetCamFrameRate();  // cameras that are off leave their rate to the others
    context_.scheduler()->SetVideoLoss(camera, lost, starting);
    context_.states().SetRecType(camera, kRecAudio, present && context_.audio().IsRecorded(camera));
    context_.spot().SetExtSpotCamSig(camera, present);
    if (signal == Signal::kOff) return;  // the owner has switched it off himself
    if (lost) {
        context_.log().WriteLog(kLogCritical, kLogVideo, u"%s: %s",
                                camera_text(context_.settings(), camera),
                                event_words(kEventVideoLoss));
    } else {
        context_.log().WriteLog(kLogNormal, kLogVideo, u"%s: Picture is there",
                                camera_text(context_.settings(), camera));
    }
}

void CaptureThread::WatchCameras(int64_t now) {
    const uint64_t used = context_.capture().IsCapStarted() ? context_.states().GetUsedCam() : 0;
    for (int number = 0; number < platform::kBoardCameras; number++) {
        const int dropped = board_.TakeDropped(number);
        if (recordings_.is_recording(number)) {
            recordings_.CountLost(number, dropped, Recordings::kCaptureThread);
        }
        Camera& camera = cameras_[number];
        if (!has_bit(used, number)) camera.arrived = 0;
        if (camera.arrived == 0 || now - camera.arrived <= kLongestSilence) continue;
        camera.arrived = now;
        if (board_.IsAwaited(number)) continue;
        context_.log().WriteLog(kLogNormal, kLogVideo, u"%s: %s, its input starts anew",
                                camera_text(context_.settings(), number),
                                event_words(kEventVideoLoss));
        board_.RestartChannel(number);
    }
}

}  // namespace zn
