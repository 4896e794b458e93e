// A console's side of the frames in the recorder's shared memory. Results are 1 and 0.
#pragma once

#include "common/sync/cs.h"
#include "media/core/local/shared_objects.h"

namespace zn {

// One thread takes events and frames. Others send requests, and may close the connection at any
// time: a locked frame stays in place until it is unlocked.
class ShsClient {
 public:
    ShsClient() = default;
    ~ShsClient() { Close(); }
    ShsClient(const ShsClient&) = delete;
    ShsClient& operator=(const ShsClient&) = delete;

    // Waits for its turn to ask, and then up to 20 seconds for the recorder's answer.
    int Connect(int listen_key, shstype kind, const ZNGUID* passport);
    void Close();
    int IsConnected();  // 0 also once the recorder has closed the session
    shstype kind() const { return kind_; }
    int GetStreamCount() const { return stream_count_; }  // including the two audio buffers

    // Locks the session's block. Returns 0 without a session, or when another process keeps the
    // lock.
    int SessionLock(SHSSBLK*& block);
    void SessionUnlock(int signal);
    int SendReq();
    void Request(shsreq code);
    int WaitRsp(shsrsp& response, shsresult& result);

    // Takes what is new: the cameras with new frames, and how many records of sound are in the
    // audio buffer `audio_index`. When EvtLock returns 1, the session stays locked until EvtUnlock.
    int EvtLock(uint64_t& cameras, int& audio_records, int& audio_index);
    void EvtUnlock();
    int WaitEvt(uint64_t& cameras, int& audio_records, int& audio_index);

    // Sleeps until a recorded frame is announced, at most `ms`.
    void WaitForFrame(int64_t ms);

    // The frame stays in place, and no other console gets at it, until it is unlocked. Unlocking
    // frees the buffer for the next frame, except in a live session, where the next frame replaces
    // it anyway.
    int StreamLock(int32_t id, STREAMHDR*& header);
    void StreamUnlock(int32_t id);
    // The time of the frame in the buffer, to see whether it is a new one; 0 without a frame.
    int64_t StreamTime(int32_t id);

    // The start of audio buffer 0 or 1, a run of AudioRecord in `size` bytes.
    int AudioStreamLock(int index, STREAMHDR*& start, int* size = nullptr);
    void AudioStreamUnlock(int index);

 private:
    static int ask(int listen_key, shstype kind, const ZNGUID* passport);
    SHSSBLK* session();
    SHSSBLK* lock_session(int64_t ms);
    ShStream* open_stream(int32_t id);

    Cs lock_;  // guards session_; taken before the mutex in the session's block
    std::shared_ptr<SessionBlock> session_;
    std::atomic<shstype> kind_ = kShsNone;
    std::atomic<int> stream_count_ = 0;
    ShStream streams_[kShsStreams];
};

}  // namespace zn
