// Plays one camera's sound for a media process, and tells the process when each of that camera's
// pictures is due.
//
// Three threads meet here. The stream thread adds sound and picture times, which are grouped into
// units of a second. The output's thread takes a unit's sound whenever it needs some, and hands the
// unit on. The player's own thread calls MdProc::onVidSync for its pictures while the sound is
// heard, and with the time 0 at the end of the stream. While no sound plays, units go straight to
// it.
//
// Live pictures are never held back, for somebody may be steering the camera. So live sound is not
// grouped: it is played as soon as it can be, a second and a half after it was spoken.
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

    // For good. The caller holds no lock that onVidSync takes.
    void Stop();

    int32_t GetCam() const { return key_.camera; }
    bool HasOutput() const { return output_ && output_->GetCbFuncParam() == self(); }
    bool IsPlaying() const { return HasOutput() && output_->IsPlaying(); }
    bool IsPacing();  // pictures will be called for without anything more being added

    // For the stream thread. The sound lies behind its header.
    SyncResult AddVideo(int32_t camera, const STREAMHDR* header);
    SyncResult AddAudio(int32_t camera, const STREAMHDR* header);
    void Flush();  // nothing more will come

 private:
    using Clock = std::chrono::steady_clock;
    struct Handed {
        SyncUnit unit;
        std::optional<Clock::time_point> heard_from;  // none: as soon as its turn has come
    };

    Param self() const { return reinterpret_cast<Param>(this); }
    SyncResult add_live_sound(const STREAMHDR& header);
    bool has_run_out_of_sound();
    void start_output(AUDDATFMT format);
    void hand_on_without_sound();
    bool fill(std::span<uint8_t> second, int heard_in_ms);
    void pace();

    MdProc& owner_;
    MdAud* const output_;
    const UCAMID key_;
    const bool live_;

    // Held to start and stop the output, which waits for its thread: so never under `mutex_`.
    std::mutex output_mutex_;
    std::atomic<bool> play_failed_ = false;

    std::mutex mutex_;  // guards the rest
    std::condition_variable changed_;
    SyncGrouper grouper_;
    AudDecoder decoder_;
    std::deque<Handed> handed_;
    AUDDATFMT format_{};             // of the last sound
    Clock::time_point sound_until_;  // when all that the output has taken will have been heard
    bool gathering_ = true;          // sound waits until some seconds are in hand
    bool stopped_ = false;
    std::thread pacer_;
};

}  // namespace zn
