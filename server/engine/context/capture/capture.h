// The capture board as the recorder runs it: opened at the start, told the rate and size of every
// camera, started and stopped.
#pragma once

#include <array>
#include <atomic>
#include <memory>

#include "common/sync/cs.h"
#include "config/records/system.h"
#include "server/engine/context/context.h"

namespace platform {
class CaptureDevice;
}

namespace zn {

struct BoardCounts {
    int cameras = 16, audio_inputs = 16, alarm_inputs = 16, alarm_outputs = 4, chips = 1;
};

class Capture {
 public:
    explicit Capture(DvrSvrCtx& context);
    ~Capture();

    // Opens the board for a video format. Returns 0 when there is no board.
    int PrepareCapture(uint16_t video_format);
    // Gives the board the picture settings of the camera record.
    void AdjustPictures();
    // Does the same at the recorder's start, and switches the alarm outputs off.
    void ResetPictures();
    void Close();

    // Null without a board. The board is there from the context's Init to its Destroy, and any
    // thread may call it.
    platform::CaptureDevice* board() const { return board_; }
    const BoardCounts& counts() const { return counts_; }
    uint16_t GetModelType() const { return model_type_; }
    uint16_t GetVidFmt() const { return video_format_; }

    // StartCap plans the frame rates first. Both return 0 when they fail or there is no board.
    int StartCap();
    int StopCap();
    bool IsCapStarted() const { return started_; }

    // Plans the rate and size that the scheduler wants of each camera, and tells the board. The
    // caller holds none of the scheduler's locks. The first form tells only the chip that carries
    // `camera`, and plans the emergency rate for the cameras in `emergency` (a bit each). The
    // second form tells all chips, and asks the scheduler which cameras run at that rate.
    int SetCamFrameRate(int camera, uint64_t emergency);
    int SetCamFrameRate();
    // Changes the resolutions of the recording presets and network streams to a video format. A
    // preset with a size that the board does not have gets the board's smallest.
    void ResetCamFrame(uint16_t video_format);

    // Plays a sound input on this PC; -1: none.
    int SetLiveAudio(int input);

    // The resolution code of the pictures that each camera delivered last.
    uint16_t GetCamResolution(int camera) const { return resolutions_.at(camera); }
    void SetCamResolution(int camera, uint16_t code) { resolutions_.at(camera) = code; }

 private:
    int Plan(int only_camera, uint64_t emergency);

    DvrSvrCtx& context_;
    platform::CaptureDevice* board_ = nullptr;
    BoardCounts counts_;
    uint16_t model_type_ = 0;
    uint16_t video_format_ = kVideoNtsc;
    std::atomic<bool> started_ = false;
    std::array<std::atomic<uint16_t>, kMostCameras> resolutions_;

    Cs planning_lock_;  // one plan at a time, so that the board gets the newest last
};

}  // namespace zn
