// Sends the recordings of a media session on the network, the pictures of all its cameras in the
// order of their times, as fast as the console reads them.
//
// A camera streams while the session has it among the started and the queried ones. It leaves the
// queried ones when it has no more pictures. However a stream ends, the console gets a marker or a
// last picture.
#pragma once

#include "media/core/remote/sks_server.h"
#include "server/engine/streams/stills.h"

namespace zn {

class RecordedStream {
 public:
    RecordedStream(DvrSvrCtx& ctx, SksSession& session, Playheads& heads, SendBlock send)
        : ctx_(ctx), session_(session), heads_(heads), send_(std::move(send)) {}

    // Sends some pictures of those cameras that are allowed, or the end.
    void Step(uint32_t allowed);

 private:
    void PlayOne(int camera, uint32_t allowed);
    void BackUpOne(int camera);
    void SearchOne(int camera);

    uint32_t streaming() const { return cameras_of(session_.started & session_.queried); }
    bool forward() const { return session_.direction == kStrmForward; }
    bool IsBeyondEnd(int camera) const;
    bool ReachesEnd(int camera) const;
    void Drop(int camera) { session_.queried &= ~uint64_t{camera_bit(camera)}; }
    void SendPicture(int camera, strmst state);
    uint32_t Advance(int camera);
    void SendNextData(int camera, utime time);
    void Finish(int camera);
    void Clear() { session_.started = session_.queried = 0; }

    DvrSvrCtx& ctx_;
    SksSession& session_;
    Playheads& heads_;
    const SendBlock send_;
};

}  // namespace zn
