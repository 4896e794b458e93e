// The type and the state of a camera, which consoles are told together with its RecordKind.
#pragma once

#include <cstdint>

namespace zn {

enum CameraType : uint32_t {
    kCameraPlain = 0x1,
    kCameraPtz = 0x2,
    kCameraIp = 0x8,
    kCameraTypeMark = 0x10000000,  // not a type: a bit that stays when the type changes
};

// Bits, of which several may be set.
enum CameraState : uint32_t {
    kCameraVideoLoss = 0x1,
    kCameraOff = 0x2,           // disabled in the settings, or its input is switched off
    kCameraNotConnected = 0x4,  // only for an IP camera
    kCameraInstantRecording = 0x100,
    kCameraMarked = 0x200,  // marked by a console
    kCameraCovert = 0x10000000,
};

}  // namespace zn
