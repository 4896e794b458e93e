// What all cameras record into the context's store, and what became of their pictures.
//
// Every operation takes the store's lock, but for those that say otherwise. Between DestroyDbWriter
// and CreateDbWriter nothing is recorded.
#pragma once

#include <sys/types.h>

#include <array>
#include <atomic>
#include <functional>
#include <optional>

#include "server/engine/recording/writing/camera_recorder.h"
#include "store/blockdb/formats.h"

namespace zn {

class DvrSvrCtx;
struct tagZNBFRAME;

class Recordings {
 public:
    static constexpr int kCameras = kTimelineChannels;

    explicit Recordings(DvrSvrCtx& context) : context_(context) {}

    void CreateDbWriter(int cameras);
    void DestroyDbWriter();

    // Logs and counts what goes wrong, and tells the consoles how the camera records.
    void Record(CapturedPicture picture);
    // Only while the camera's pictures are recorded.
    void RecordSound(int camera, const tagZNBFRAME& sound, int clock_changes);
    // For one camera, or for all (-1), as far as they have a writer.
    void ForEach(int camera, const std::function<void(int camera, CameraRecorder&)>& action);
    utime LastTime();  // of the newest picture, without asking a drive; 0: none
    // Gives each writer the length of the pre-alarm buffer that the scheduler asks for.
    void UpdateMaxPreRecTime(int camera = -1);
    // Call it when the recorder has set the clock: pictures that were stamped before are not
    // recorded any more. Takes no lock.
    void NoteClockChange() { clock_changes_++; }

    // --- Without the lock
    bool is_recording(int camera) const { return cameras_[camera].type != kRecNone; }
    int clock_changes() const { return clock_changes_; }
    // What became of the pictures of all cameras up to now.
    struct Tally {
        int64_t recorded = 0, lost = 0;
        // Why the store failed to write the last picture; kStoreOk when it took it. That the drives
        // are full, and nothing may be overwritten, is no failure.
        uint32_t refusal = 0;
    };
    Tally tally() const;
    // Whether writing has begun to fail since the last call. Upkeep then looks for the reason.
    bool TakeWriteFault() { return has_write_fault_.exchange(false); }
    void NoteThread(pid_t thread) { thread_ = thread; }  // the one that records pictures
    pid_t thread() const { return thread_; }

    // Pictures that never got to Record, because the record thread or the capture thread was too
    // slow.
    enum Late { kRecordThread, kCaptureThread };
    void CountLost(int camera, int pictures, Late late) {
        cameras_[camera].lost += pictures;
        late_[late] += pictures;
    }
    int64_t late(Late late) const { return late_[late]; }
    int64_t lost(int camera) const { return cameras_[camera].lost; }  // also for other reasons

 private:
    struct Camera {
        std::optional<CameraRecorder> recorder;
        std::atomic<uint32_t> type = kRecNone;
        std::atomic<int64_t> lost = 0;
        bool complained = false;  // since its last recorded picture
    };

    bool is_paused(int clock_changes) const;
    void FollowToNextDrive(int camera);
    void SetType(int camera, uint32_t type);
    void NoteLost(int camera, const RecordResult& result);
    void Complain(int camera, const RecordResult& result);

    DvrSvrCtx& context_;
    std::array<Camera, kCameras> cameras_;
    bool drives_at_fault_ = false;  // since the last recorded picture of any camera
    std::vector<uint8_t> work_;
    std::atomic<int> clock_changes_ = 0;
    std::atomic<uint32_t> refusal_ = 0;
    std::atomic<bool> has_write_fault_ = false;
    std::atomic<int64_t> recorded_ = 0;
    std::array<std::atomic<int64_t>, 2> late_{};
    std::atomic<pid_t> thread_ = 0;
};

}  // namespace zn
