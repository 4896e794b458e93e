// The media process of recordings: plays them in both directions and at any speed, steps, and goes
// to a time. A new request ends the previous one. At the stream's end it stops itself and says so.
//
// While it plays forwards with sound, the sound is the clock of all cameras: the audio player's
// thread shows their pictures through onVidSync.
#pragma once

#include "client/media/processes/image_adjustments.h"
#include "client/media/processes/pacer.h"
#include "client/media/processes/showing_process.h"

namespace zn {

class MdProcPlb : public ShowingProcess {
 public:
    enum Status {
        kGoingTo = -3,
        kSteppingBack = -2,
        kPlayingBack = -1,
        kStopped = 0,
        kPlaying = 1,
        kStepping = 2,
    };

    MdProcPlb();
    ~MdProcPlb() override;

    void SetPlayInfo(uint64_t cameras, int64_t from, int64_t to, int forward) override;
    void SetStepInfo(uint64_t cameras, int64_t from, int64_t to, int forward) override;
    void SetGotoInfo(uint64_t cameras, int64_t time, int64_t to) override;
    uint64_t GetCam() const { return cameras_; }

    using MdProc::IsGoto;
    using MdProc::IsStep;

    void SetSpeed(int speed);  // as Pacer takes it
    int GetSpeed();
    int IsSpeed(int speed) { return GetSpeed() == speed; }

    void GetLastDispTime(utime& time) const { time = last_time_; }

    // Adjustments (ImgAdjKind) apply to one picture only: the one in full view or, after
    // SetImgAdjQry(1), the one at position 0.
    void SetImgAdjVal(uint32_t kind, int level);
    void SetImgAdjQry(int on) { adjust_first_position_ = on; }
    // Draws that picture anew: adjusted, or with `restore` as it was recorded.
    void UpdateAdjImg(int restore);

    void onVidSync(const UCAMID& camera, int64_t time) override;
    int GetProcType() override { return 1; }

    // ---- Only for programs outside the suite
    Status GetPlbSts();
    int IsPlay(int forward) { return GetPlbSts() == (forward ? kPlaying : kPlayingBack); }
    int IsStep(int forward) { return GetPlbSts() == (forward ? kStepping : kSteppingBack); }
    int IsGoto(int forward) { return forward && GetPlbSts() == kGoingTo; }
    int32_t GetLastDispCamId() const { return last_camera_; }
    int GetImgAdjVal(uint32_t kind);
    int GetImgAdj();  // whether there are any
    // When more frames than this wait to be decoded, the process ends with kMdEndTooManyFrames.
    // With sound, the limit is multiplied by the number of cameras.
    void SetForceStopFrame(int frames) { frame_limit_ = frames; }

 protected:
    int onStart() override;
    int onSrcChanged(int count) override;
    void onSrcIdle() override;

 private:
    using Clock = Pacer::Clock;
    struct Ending {
        bool reached = false, with_next_time = false;
        MdEnd record{};
        MdEndReason reason = kMdEndOfStream;
    };

    void begin_request(uint64_t cameras, utime from, utime to, int forward);
    void take(const BorrowedBlock& block, Request request, Ending& ending);
    void take_video(const BorrowedBlock& block, Request request);
    void pass_tick(const BorrowedBlock& block, Request request);
    void finish(const Ending& ending, Request request);

    // These are called with mutex_ held, and may release it for a while.
    void show_queued(Lock& lock, Request request, bool more_is_coming);
    void show_in_time(Lock& lock, const BufFrame& picture, Request request);
    bool show_newest(Lock& lock, utime limit, Request request);
    void show(Lock& lock, const BufFrame& picture);

    std::optional<BufFrame> next_picture(utime limit);
    int count_overdue();
    bool follows_sound();
    SharedBytes adjusted(const SharedBytes& picture, VIDDATFMT format);

    std::atomic<uint64_t> cameras_ = 0;
    std::atomic<int32_t> last_camera_ = -1;
    std::atomic<utime> last_time_ = 0;
    std::atomic<int> frame_limit_ = 1440;
    std::atomic<bool> adjust_first_position_ = false;

    // Guarded by mutex_.
    Pacer pacer_;
    utime from_ = 0, end_ = 0;
    utime last_tick_ = 0;  // the picture time that the audio player was given last
    int shown_ = 0;        // pictures of this request that were shown
    bool sound_done_ = false;
    // Until this time, late pictures stay in the queue. After it, only the last of each camera is
    // shown, and the others are skipped.
    Clock::time_point gather_until_;
    ImageAdjustments adjustments_;
    // The picture that was adjusted last: with its adjustments, and as it was recorded.
    SharedBytes adjusted_, unadjusted_;
};

}  // namespace zn
