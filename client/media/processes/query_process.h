// The media process of searches: decodes recordings as fast as they come, and hands the callback
// every picture, or those in which something has come or gone. It draws nothing.
#pragma once

#include <mutex>

#include "client/media/decoding/frame_buffer.h"
#include "client/media/processes/media_functions.h"
#include "client/media/processes/stream_blocks.h"

namespace zn {

class ObjectWatcher;

class MdProcQry : public MdProc {
 public:
    enum QryType : int { kQryEveryPicture = 1, kQryObjects = 2 };
    // Beside each: what the `data` of SetQryParam points to.
    enum QryParam : int {
        kQryZone = 0,         // ZoneValue: on or off
        kQryReset = 1,        // nothing
        kQrySensitivity = 2,  // ZoneValue
        kQryBlocks = 3,       // ZoneBlocks
    };
    struct ZoneValue {
        int zone, value;
    };
    struct ZoneBlocks {
        int zone;
        uint8_t* const* rows;
        int width, height;
    };

    MdProcQry();
    ~MdProcQry() override;

    void SetCam(uint64_t cameras);  // gives each an object searcher, which later calls keep
    void SetQryType(int type) { type_ = type; }
    int SetQryParam(int kind, int32_t camera, const void* data);
    void SetFrameTimeNtf(int on) { tell_times_ = on; }  // whether to send kMdQueried

    void SetPlayInfo(uint64_t cameras, int64_t from, int64_t to, int forward) override;
    void SetStepInfo(uint64_t cameras, int64_t from, int64_t to, int forward) override;
    void SetGotoInfo(uint64_t cameras, int64_t time, int64_t to) override;
    int GetProcType() override { return 3; }

    // ---- Only for programs outside the suite
    uint64_t GetCam() const { return cameras_; }
    int GetCamCount() const;
    uint32_t GetFps() const { return rate_.per_second(); }
    // When more frames than this of one camera wait to be decoded, the process ends with
    // kMdEndTooManyFrames.
    void SetForceStopFrame(int frames) { frame_limit_ = frames; }
    // Known only while SetFrameTimeNtf is on.
    int32_t GetLastDispCamId() const { return last_camera_; }
    utime GetLastDispTime() const { return last_time_; }

 protected:
    int onStart() override;
    int onStop() override;
    int onSrcChanged(int count) override;
    void onStopStream(uint64_t cameras) override;
    void ForceStop() override {}

 private:
    void begin_request(uint64_t cameras, utime from, int forward);
    bool is_current(uint64_t request);
    bool take(const BorrowedBlock& block, uint64_t request);
    void hand_out(std::unique_lock<std::mutex>& lock, uint64_t request);
    bool is_hit(const BufFrame& picture);

    std::atomic<uint64_t> cameras_ = 0, request_ = 0;
    std::atomic<int> type_ = 0, frame_limit_ = 60;
    std::atomic<bool> tell_times_ = false;
    std::atomic<int32_t> last_camera_ = -1;
    std::atomic<utime> last_time_ = 0;
    BlockRate rate_;

    // Held while a request begins or ends, so that the end of one can't stop the next. Taken before
    // mutex_.
    std::mutex request_mutex_;
    std::mutex mutex_;  // guards the rest
    FrameBuf frames_;
    bool requested_ = false;  // from a request to its stop
    int handled_ = 0;         // pictures of this request
    std::map<int32_t, std::shared_ptr<ObjectWatcher>> searchers_;
};

}  // namespace zn
