// What each camera and alarm contact is doing. All changes are reported here. A thread of this
// object tells the consoles, in the order of the changes, so that no reporter ever waits for them.
#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <optional>

#include "common/sync/cs.h"
#include "common/sync/worker.h"
#include "media/records/camera_states.h"
#include "media/records/record_kinds.h"
#include "server/engine/context/context.h"

namespace zn {

enum class StatusKind { kCameraType, kRecordType, kCameraState, kAlarmIn, kAlarmOut };

// Numbers count from 0. Outside 0 to 31, getters give 0 and setters do nothing.
class CameraStates {
 public:
    struct Listener {
        std::function<void(int number, StatusKind kind, uint32_t value)> status;
        std::function<void(int input)> alarm_raised;
    };
    explicit CameraStates(Listener listener);

    uint32_t GetCamType(int camera) const;
    uint32_t GetRecType(int camera) const;  // sound alone counts as 0
    uint32_t GetCamState(int camera) const;
    bool IsRecordingAudio(int camera) const;

    // Replaces the camera's type, but not its bit kCameraTypeMark. That bit changes only when
    // `type` contains it: `on` then sets or clears it.
    void SetCamType(int camera, uint32_t type, bool on);
    // When `value` is kRecAudio, sets or clears only that bit. With `on`, any other `value`
    // replaces the old one, but leaves kRecAudio as it is. Without `on`, the bits of `value` are
    // cleared.
    void SetRecType(int camera, uint32_t value, bool on);
    // Sets or clears bits. Setting 0 ends a video loss.
    void SetCamState(int camera, uint32_t bits, bool on);

    uint32_t GetArmInSts(int input) const;
    uint32_t GetArmOutSts(int output) const;
    void SetArmInSts(int input, uint32_t status);
    void SetArmOutSts(int output, uint32_t status);

    // Bit n: camera n.
    uint64_t GetEnabledCam() const { return enabled_; }
    void SetEnabledCam(uint64_t cameras) { enabled_ = cameras; }
    uint64_t GetIpCambit() const { return ip_cameras_; }
    void SetIpCambit(uint64_t cameras) { ip_cameras_ = cameras; }
    bool IsIpCam(int camera) const;
    // The enabled cameras whose inputs are not switched off at the board.
    // DvrSvrCtx::UpdateCameraStates marks all others with kCameraOff for the consoles.
    uint64_t GetUsedCam() const { return enabled_ & ~inputs_off_; }
    void SetInputOff(int camera, bool off);

    // Waits until the listener returns from the present call. No more calls follow.
    void Stop() { teller_.Stop(); }

 private:
    struct CAM_STS {
        uint32_t type = kCameraPlain, recording = 0, state = 0;
    };
    CAM_STS Camera(int camera) const;
    CAM_STS& Known(int camera);
    void Tell(int number, StatusKind kind, uint32_t value);

    const Listener listener_;
    std::atomic<uint64_t> enabled_ = 0, inputs_off_ = 0, ip_cameras_ = 0;

    mutable Cs lock_;  // guards the three below
    std::array<std::optional<CAM_STS>, kMostCameras> cameras_;
    std::array<uint32_t, kMostCameras> inputs_{}, outputs_{};

    Worker teller_;  // declared last, to end first: it calls the listener
};

}  // namespace zn
