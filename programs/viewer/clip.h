// The recording in a package: one camera, shown in one window, with its sound.
//
// The position is the frame that was shown last. It is found by that picture's time and not by
// counting, because late pictures are left out.
#pragma once

#include <memory>

#include "client/media/display/display.h"
#include "client/media/processes/playback_process.h"
#include "client/media/sound/audio_output.h"
#include "client/media/sources/package_source.h"
#include "gui/engine/desktop.h"

namespace zn {

class Clip {
 public:
    // `frame` gets the display's mode as kMsgMode, and at the recording's end kMsgEnded with the
    // number of the play that has ended.
    static constexpr uint32_t kMsgEnded = 11026, kMsgMode = 11039;
    explicit Clip(HWND frame) : frame_(frame) {}
    ~Clip();

    // Makes the display, the sound and the process. Returns 0 when there is no display; error()
    // then says why. A recording can be shown without sound.
    int Create();
    int32_t error() const { return display_.GetLastError(); }
    MdDisp& display() { return display_; }

    // False when the package holds no frames.
    bool Open(const std::u16string& path);
    int frames() const { return source_ ? source_->GetTotalFrame() : 0; }
    bool is_damaged() const { return source_->is_damaged(); }  // in the part that was played
    SIZE picture_size() const;

    bool is_playing() const { return playing_; }
    int play_number() const { return plays_; }
    int position();
    void SetPosition(int frame) { position_ = frame, shown_ = 0; }
    bool Play();   // from the position on
    void Pause();  // the position stays
    void Stop();   // the position goes back to the beginning

 private:
    void OnNews(uint32_t kind, Param first, Param second);
    void show_first();

    const HWND frame_;
    MdDisp display_;
    MdAud sound_;
    std::unique_ptr<MdProcPlb> process_;
    MdSrcProxySfx* source_ = nullptr;  // belongs to process_
    bool playing_ = false;
    std::atomic<int> plays_ = 0;
    int position_ = 0;
    // The time of the picture that was shown last. 0 from SetPosition() until the next picture is
    // shown.
    std::atomic<utime> shown_ = 0;
};

}  // namespace zn
