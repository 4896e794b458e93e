// A console's one sound output. The console says which camera is to be heard; the audio player of
// that camera's media process starts and stops the output, which asks it for one second of sound at
// a time.
//
// Any thread may use it, except the thread that runs the fill function. It must live longer than
// the media processes that use it.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <span>

#include "common/types.h"
#include "media/records/formats.h"
#include "media/records/media_info.h"

namespace zn {

class MdAud {
 public:
    static constexpr int kPanLeft = -10000, kPanRight = 10000;
    static constexpr int kLiveLeadMs = 500;

    // Fills `second`, which holds silence and will be heard in `heard_in_ms`. Returns false when
    // there is no sound for it yet: it is offered again for as long as there is time.
    using FillFunction = bool (*)(std::span<uint8_t> second, int heard_in_ms, Param parameter);

    MdAud();
    ~MdAud();

    int Create();  // 0 when it is created already
    int IsCreated() const { return created_; }
    void Destroy();

    void AssignCam(const UCAMID& camera);
    void RemCam();  // stops the sound too
    void GetUCAMID(UCAMID& camera) const;
    int IsAudStrm(const UCAMID& camera) const;

    void SetPanCtrl(int pan);
    int GetPanCtrl() const { return pan_; }

    // Returns only when the function that was set before is no longer running.
    void SetCbFunc(FillFunction fill, Param parameter);
    Param GetCbFuncParam() const { return parameter_; }
    // Stops the output and removes its fill function, unless another player has set its own
    // meanwhile.
    void RemCbFunc(Param parameter);

    void SetFormat(const AUDDATFMT& format);  // ignored while it plays
    // Starts to play `lead_ms` after the first second of sound is there. 0 when it plays already,
    // or cannot.
    int Play(int lead_ms = kLiveLeadMs);
    void Stop();
    int IsPlaying() const { return playing_; }

 private:
    class Player;
    bool fill(std::span<uint8_t> second, int heard_in_ms);

    std::atomic<UCAMID> camera_{UCAMID{}};
    std::atomic<bool> created_ = false, playing_ = false;
    std::atomic<int> pan_ = 0;

    std::recursive_mutex mutex_;  // guards these two; taken before fill_mutex_
    AUDDATFMT format_{};
    std::unique_ptr<Player> player_;

    std::mutex fill_mutex_;  // held while the function runs, and to change these two
    FillFunction fill_ = nullptr;
    std::atomic<Param> parameter_ = 0;
};

}  // namespace zn
