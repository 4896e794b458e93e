// Takes every captured picture to the live stream and, where the scheduler says so, to the store.
#pragma once

#include "server/engine/recording/capture/picture_queue.h"
#include "server/engine/recording/writing/recordings.h"
#include "server/engine/workers/worker.h"

namespace zn {

class DvrSvrCtx;

class RecordThread {
 public:
    RecordThread(DvrSvrCtx& context, Recordings& recordings, PictureQueue& pictures);
    // Closes the queue, and records what is in it.
    ~RecordThread() { pictures_.Close(); }

 private:
    void Run();
    void ServeLocalConsoles();
    bool IsShownLive(const CapturedPicture& picture);
    void FillVideoStream(const CapturedPicture& picture);
    void Record(const CapturedPicture& picture);

    DvrSvrCtx& context_;
    Recordings& recordings_;
    PictureQueue& pictures_;
    int heard_input_ = -1;
    std::array<utime, Recordings::kCameras> shown_second_{};
    Worker thread_{1, Worker::kHighest};
};

}  // namespace zn
