// The only reader of the board: stamps pictures and sound, shows them live, asks the scheduler how
// they are to be recorded, and tells when a camera loses its signal. It takes no lock that is held
// while somebody waits for a drive, so live pictures and events go on when a drive hangs.
#pragma once

#include <array>
#include <optional>

#include "common/sync/worker.h"
#include "server/engine/recording/capture/field_pairs.h"
#include "server/engine/recording/capture/live_feed.h"
#include "server/engine/recording/capture/picture_queue.h"

namespace zn {

class DvrSvrCtx;
class Recordings;
class SoundRecorder;

class CaptureThread {
 public:
    // The thread runs as long as this object lives. The context must have a board.
    CaptureThread(DvrSvrCtx& context, Recordings& recordings, PictureQueue& pictures,
                  SoundRecorder& sound);

 private:
    enum class Signal { kPresent, kStarting, kLost, kOff };
    struct Camera {
        // When its last descriptor came, or when WatchCameras last checked why none comes, on the
        // steady clock. 0 while the camera is not in use, and until its first descriptor comes.
        int64_t arrived = 0;
        utime stamp = 0;
        std::optional<Signal> signal;
        std::shared_ptr<const void> picture;
        int64_t handed_on = 0;  // when HandOn last got a picture, on the steady clock
    };

    void Run();
    void Take(platform::FrameBatch batch);
    utime ReadClock();
    void TakePicture(const platform::FrameDescriptor& frame, utime time, int64_t now);
    static bool Repeats(Camera& camera, const platform::FrameDescriptor& frame);
    void HandOn(CapturedPicture picture);
    void ReportSignal(int camera, Signal signal);
    void WatchCameras(int64_t now);

    DvrSvrCtx& context_;
    platform::CaptureDevice& board_;
    Recordings& recordings_;
    PictureQueue& pictures_;
    SoundRecorder& sound_;

    LiveFeed live_;
    utime last_time_;
    int clock_changes_ = 0;
    FieldPairs fields_;
    std::array<Camera, platform::kBoardCameras> cameras_;

    Worker thread_{1, Worker::kTimeCritical};
};

}  // namespace zn
