// The level and the mute switch of one line of the PC's mixer. Without a selected line all
// functions return 0 and do nothing.
#pragma once

#include <memory>

#include "common/types.h"
#include "platform/sound/mixer.h"
#include "platform/windows/window.h"

namespace zn {

enum VolType : int {
    VT_MASTER_OUT = 1,
    VT_WAVE_OUT = 2,
    VT_MIC_IN = 3,
    VT_LINE_IN = 4,
    VT_CD = 6,
};

class VolCtrl {
 public:
    using Callback = void (*)(uint32_t volume, int mute, Param user);

    VolCtrl() = default;
    virtual ~VolCtrl();

    // Selects a line, and drops the previous one with its callback. Returns 1 when the new one
    // exists.
    int SetVolType(VolType type);
    int GetVolType() const { return type_; }
    int IsVolType(VolType type) const { return type_ == type; }
    int IsAvailable() const { return line_ != nullptr; }

    // 0 mutes the line, and 1 unmutes it. A microphone is never muted: 0 and 1 both unmute it,
    // and make the PC record from it.
    void Enable(int on);
    int IsMute() const;
    uint32_t GetMinVol() const { return 0; }
    uint32_t GetMaxVol() const;
    uint32_t GetVolStep() const;  // how many levels there are
    void GetVol(uint32_t& minimum, uint32_t& maximum) const;
    uint32_t GetCurVol() const;
    void SetCurVol(uint32_t volume);

    // Sets a callback that runs in the message loop of the calling thread after anybody has changed
    // the mixer. For the master output it runs only when that line has changed. Setting a value
    // that is already set is no change.
    void SetCbFunc(Callback callback, Param user);

 private:
    void close();
    void mixer_changed();

    int type_ = 0;
    std::unique_ptr<platform::MixerLine> line_;
    platform::HWND window_ = nullptr;  // brings changes to the callback's thread
    Callback callback_ = nullptr;
    Param user_ = 0;
    uint32_t told_volume_ = 0;
    int told_mute_ = 0;
};

}  // namespace zn
