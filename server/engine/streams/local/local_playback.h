// Plays recordings for the consoles on this PC. A camera's next picture is written when the console
// has taken the previous one, so the console decides how fast they play and when they pause.
#pragma once

#include "server/engine/streams/local/shared_outlet.h"
#include "server/engine/streams/playheads.h"

namespace zn {

class LocalPlayback {
 public:
    LocalPlayback(DvrSvrCtx& ctx, const std::atomic<bool>& stop);
    // Until the stop flag is set.
    void Run();

 private:
    void Serve(shsreq request);
    void Step();
    void Goto();
    void TakeQuery();
    bool SendNext();
    bool IsBeyondRange(int camera);
    void Advance(int camera);
    void EndRange(int camera, utime data_goes_on);
    bool SendMarker(uint32_t started);

    DvrSvrCtx& ctx_;
    SharedOutlet outlet_;
    Playheads heads_;

    // The query.
    bool running_ = false;  // until its marker is written
    uint32_t asked_ = 0;
    uint32_t cameras_ = 0;  // cameras that have more to send
    utime end_ = 0;         // 0: open
    strmdir direction_ = kStrmForward;
    // While a camera plays backwards: the time of the latest picture in its current group, which is
    // a key frame with the pictures that need it. 0 before its first picture. A group is played
    // whole if this time lies in the range: if the range begins at 12:00:05, a group from 12:00:04
    // to 12:00:06 is played back to 12:00:04.
    std::array<utime, kMostCameras> groups_{};
    std::array<uint8_t, kMostCameras> last_kinds_{};  // of what was written; 0 for nothing
    struct NextData {
        int camera;
        utime time;
    };
    // Set when the query ends with a marker that tells where there is more.
    std::optional<NextData> next_data_;
};

}  // namespace zn
