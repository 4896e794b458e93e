// Plays one camera's sound for a media process, and tells the process when the pictures of all its
// cameras are due.
//
// Three threads meet here. The stream thread adds sound and picture times, which are grouped into
// units of a second and laid on a play clock, which cuts the recording's long pauses short. The
// player's own thread calls MdProc::onVidSync when the clock comes to a picture, and with the time
// 0 at the end of the stream. The clock starts at once, without waiting for the output.
//
// The output's thread asks for a second of sound at a time, up to a second before that sound is
// heard. So the player looks ahead: if the sound will be heard in 0.8 s, and the clock shows 5.0 s
// now, it gives the sound from 5.8 s on. If the output runs a little faster or slower than the
// clock, each request corrects the clock, so that the pictures keep to the sound.
//
// Live pictures are never held back, because somebody may be steering the camera. So live sound is
// not grouped: it is played as soon as it can be, a second and a half after it was spoken.
#pragma once

#include <chrono>
#include <condition_variable>
#include <optional>
#include <thread>

#include "client/media/decoding/audio_decoder.h"
#include "client/media/sound/audio_output.h"
#include "client/media/sound/sync_grouper.h"
#include "media/core/model/md_proc.h"

namespace zn {

class ProcAudPlayer {
 public:
    // Takes the output over, if there is one.
    ProcAudPlayer(MdProc& owner, MdAud* output, int32_t camera);
    ~ProcAudPlayer() { Stop(); }

    // Ends the player for good. The caller holds no lock that onVidSync takes.
    void Stop();

    int32_t GetCam() const { return key_.camera; }
    bool HasOutput() const { return output_ && output_->GetCbFuncParam() == self(); }
    bool IsPlaying() const { return HasOutput() && output_->IsPlaying(); }
    bool IsPacing();  // whether onVidSync will be called even if nothing more is added

    // For the stream thread. The sound lies after its header.
    SyncResult AddVideo(int32_t camera, const STREAMHDR* header);
    SyncResult AddAudio(int32_t camera, const STREAMHDR* header);
    void Flush();  // nothing more will come

 private:
    using Clock = std::chrono::steady_clock;
    // In these two, `at` is a time on the play clock, in ms.
    struct Picture {
        utime at, time;
    };
    struct Sound {
        utime at;
        SharedBytes coded;
        std::vector<uint8_t> samples;  // decoded when it is first heard
    };

    Param self() const { return reinterpret_cast<Param>(this); }
    // All of these are called with mutex_ held, except start_output(), fill() and pace().
    SyncResult add_live_sound(const STREAMHDR& header);
    bool has_run_out_of_sound();
    void start_output(AUDDATFMT format);
    bool fill(std::span<uint8_t> second, int heard_in_ms);
    bool fill_live(std::span<uint8_t> second, Clock::time_point heard_from);
    void pace();
    void take_units();
    void lay_out(SyncUnit unit);
    utime clock_at(Clock::time_point moment) const;  // only once the clock runs
    bool mix(utime from, std::span<uint8_t> second);

    MdProc& owner_;
    MdAud* const output_;
    const UCAMID key_;
    const bool live_;

    // Held to start and stop the output. Never taken under `mutex_`, because a stop waits for the
    // output's thread, which takes `mutex_`.
    std::mutex output_mutex_;
    std::atomic<bool> play_failed_ = false;

    std::mutex mutex_;  // guards the rest
    std::condition_variable changed_;
    SyncGrouper grouper_;
    AudDecoder decoder_;
    std::deque<Picture> pictures_;
    std::deque<Sound> sounds_;
    // The play clock: when it was 0, where the next unit begins at the earliest, and up to where
    // the output has been given sound.
    std::optional<Clock::time_point> clock_start_;
    utime laid_until_ = 0, heard_until_ = 0;
    utime silent_end_ = 0;  // recorded time at which the last unit ended; 0 if it had sound
    AUDDATFMT format_{};    // of the last sound
    Clock::time_point sound_until_;  // when all that the output has taken will have been heard
    bool gathering_ = false;         // playing waits until some seconds of sound are ready
    bool stopped_ = false;
    std::thread pacer_;
};

}  // namespace zn
