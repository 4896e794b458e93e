// A console's side of the frames in the recorder's shared memory. Results are 1 and 0.
#pragma once

#include <map>

#include "common/sync/cs.h"
#include "media/core/local/shared_objects.h"

namespace zn {

// One thread takes events and frames, another may send requests.
class ShsClient {
 public:
    ShsClient() = default;
    ~ShsClient() { Close(); }
    ShsClient(const ShsClient&) = delete;
    ShsClient& operator=(const ShsClient&) = delete;

    // Waits up to 20 seconds for the recorder's answer.
    int Connect(int listen_key, shstype kind, const ZNGUID* passport);
    void Close();
    int IsConnected() const { return connected_key_ > 0; }
    shstype kind() const { return kind_; }
    int GetStreamCount() const {
        return static_cast<int>(streams_.size());
    }  // with the audio buffers

    // The session's block, when nobody keeps it from us.
    int SessionLock(SHSSBLK*& block);
    void SessionUnlock(int signal);
    int SendReq();
    void Request(shsreq code);
    int WaitRsp(shsrsp& response, shsresult& result);

    // Takes what is new: the cameras with new frames, and a filled audio buffer with its records.
    // After EvtLock the session stays locked until EvtUnlock.
    int EvtLock(uint64_t& cameras, int& audio_records, int& audio_index);
    void EvtUnlock();
    int WaitEvt(uint64_t& cameras, int& audio_records, int& audio_index);

    // The frame stays in place, and nobody else gets at it, until it is unlocked. Unlocking frees
    // the buffer for the next frame, but in a live session, where the next one replaces it anyway.
    int StreamLock(int32_t id, STREAMHDR*& header);
    void StreamUnlock(int32_t id);
    // The time of the frame in the buffer, to see whether it is a new one; 0 without a buffer.
    int64_t StreamTime(int32_t id);

    // The start of audio buffer 0 or 1, a run of AudioRecord in `size` bytes.
    int AudioStreamLock(int index, STREAMHDR*& start, int* size = nullptr);
    void AudioStreamUnlock(int index);

 private:
    int ask(int listen_key, shstype kind, const ZNGUID* passport);
    SHSSBLK* lock_session();  // null when it cannot be had
    SHSSBLK& words() { return *reinterpret_cast<SHSSBLK*>(block_.data()); }
    ShStream* open_stream(int32_t id);
    void release();

    Cs lock_;  // guards the connection; comes before the session's mutex
    std::atomic<int> connected_key_ = -1;
    shstype kind_ = kShsNone;
    SharedBlock block_;
    ShsBlkSync sync_;
    std::map<int32_t, ShStream> streams_;
};

}  // namespace zn
