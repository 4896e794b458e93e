#include "server/engine/context/states/camera_states.h"

namespace zn {
namespace {

// Never reached while the recorder works, because telling the consoles only fills their
// connections' queues.
constexpr size_t kMostUntold = 10'000;

bool is_valid(int number) { return number >= 0 && number < kMostCameras; }

uint32_t with_bits(uint32_t word, uint32_t bits, bool on) {
    return on ? word | bits : word & ~bits;
}

}  // namespace

CameraStates::CameraStates(Listener listener)
    : listener_(std::move(listener)), teller_(kMostUntold) {}

// Called under the lock, so that the consoles hear the last value last.
void CameraStates::Tell(int number, StatusKind kind, uint32_t value) {
    teller_.Post([=, this] { listener_.status(number, kind, value); });
}

// --- Cameras ------------------------------------------------------------------------------------

CameraStates::CAM_STS CameraStates::Camera(int camera) const {
    CsGuard guard(lock_);
    return is_valid(camera) && cameras_[camera] ? *cameras_[camera] : CAM_STS{.type = 0};
}

CameraStates::CAM_STS& CameraStates::Known(int camera) {
    return cameras_[camera] ? *cameras_[camera] : cameras_[camera].emplace(CAM_STS{});
}

uint32_t CameraStates::GetCamType(int camera) const { return Camera(camera).type; }
uint32_t CameraStates::GetCamState(int camera) const { return Camera(camera).state; }

uint32_t CameraStates::GetRecType(int camera) const {
    const uint32_t recording = Camera(camera).recording;
    return recording == kRecAudio ? 0 : recording;
}

bool CameraStates::IsRecordingAudio(int camera) const {
    return Camera(camera).recording & kRecAudio;
}

bool CameraStates::IsIpCam(int camera) const {
    return is_valid(camera) && ip_cameras_ >> camera & 1;
}

void CameraStates::SetInputOff(int camera, bool off) {
    if (!is_valid(camera)) return;
    const uint64_t bit = uint64_t{1} << camera;
    off ? inputs_off_ |= bit : inputs_off_ &= ~bit;
}

void CameraStates::SetCamType(int camera, uint32_t type, bool on) {
    if (!is_valid(camera)) return;
    CsGuard guard(lock_);
    const bool is_new = !cameras_[camera];
    uint32_t& now = Known(camera).type;
    if (is_new) {
        if (on) now = type;
    } else {
        if (type & kCameraTypeMark) now = with_bits(now, kCameraTypeMark, on);
        if (type & ~kCameraTypeMark) now = (type & ~kCameraTypeMark) | (now & kCameraTypeMark);
    }
    Tell(camera, StatusKind::kCameraType, now);
}

void CameraStates::SetRecType(int camera, uint32_t value, bool on) {
    if (!is_valid(camera)) return;
    CsGuard guard(lock_);
    uint32_t& now = Known(camera).recording;
    if (value == kRecAudio && IsRecordingAudio(camera) == on) return;
    const bool replaces = on && value != kRecAudio;
    now = with_bits(replaces ? now & kRecAudio : now, value, on);
    Tell(camera, StatusKind::kRecordType, GetRecType(camera));
}

void CameraStates::SetCamState(int camera, uint32_t bits, bool on) {
    if (!is_valid(camera)) return;
    CsGuard guard(lock_);
    uint32_t& now = Known(camera).state;
    now = on && bits == 0 ? now & ~kCameraVideoLoss : with_bits(now, bits, on);
    Tell(camera, StatusKind::kCameraState, now);
}

// --- Alarm contacts -----------------------------------------------------------------------------

uint32_t CameraStates::GetArmInSts(int input) const {
    CsGuard guard(lock_);
    return is_valid(input) ? inputs_[input] : 0;
}

uint32_t CameraStates::GetArmOutSts(int output) const {
    CsGuard guard(lock_);
    return is_valid(output) ? outputs_[output] : 0;
}

void CameraStates::SetArmInSts(int input, uint32_t status) {
    if (!is_valid(input)) return;
    CsGuard guard(lock_);
    inputs_[input] = status;
    Tell(input, StatusKind::kAlarmIn, status);
    if (status == 1) teller_.Post([=, this] { listener_.alarm_raised(input); });
}

void CameraStates::SetArmOutSts(int output, uint32_t status) {
    if (!is_valid(output)) return;
    CsGuard guard(lock_);
    outputs_[output] = status;
    Tell(output, StatusKind::kAlarmOut, status);
}

}  // namespace zn
