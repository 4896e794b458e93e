// Gives the consoles on this PC a range of recordings, forwards and without a pause: for a backup,
// with sound and record types, or for a search, which may also ask for thumbnails.
#pragma once

#include "server/engine/streams/local/shared_outlet.h"
#include "server/engine/streams/playheads.h"

namespace zn {

class LocalExtract {
 public:
    // The kind is kShsBackup or kShsAdvQuery.
    LocalExtract(DvrSvrCtx& ctx, shstype kind, const std::atomic<bool>& stop);
    // Until the stop flag is set.
    void Run();

 private:
    void Serve(shsreq request);
    void TakeQuery();
    void ThumbSch();
    void ThumbRet();
    void SendThumbnails(uint32_t cameras, const std::function<StillsSent()>& send);
    bool SendNext();
    void LogCueFailure(int camera, bool of_key_frame, uint32_t result);
    void LogReadFailure(int camera, uint32_t result);

    DvrSvrCtx& ctx_;
    const bool backup_;
    SharedOutlet outlet_;
    Playheads heads_;

    // The query.
    bool running_ = false;  // until its end marker is sent, or thumbnails are asked for
    uint32_t cameras_ = 0;  // cameras that have more to send
    utime end_ = 0;         // 0: open
};

}  // namespace zn
