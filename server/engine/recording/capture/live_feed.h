// Puts captured pictures into the live streams, and plays the sound that consoles of this PC want
// to hear. The capture thread does this, because it goes on when a drive hangs.
#pragma once

#include <array>
#include <atomic>

#include "common/sync/worker.h"
#include "platform/board/board.h"
#include "server/engine/recording/capture/picture_queue.h"

namespace zn {

class DvrSvrCtx;

class LiveFeed {
 public:
    explicit LiveFeed(DvrSvrCtx& context) : context_(context) {}

    // Serves the requests of this PC's consoles. Call it even while no picture comes.
    void ServeLocalConsoles();
    void Show(const CapturedPicture& picture);

 private:
    void FillVideoStream(const CapturedPicture& picture);

    DvrSvrCtx& context_;
    std::array<utime, platform::kBoardCameras> shown_second_{};
    std::atomic<int> heard_input_ = -1;
    Worker sound_card_{1};  // opening it may take long
};

}  // namespace zn
