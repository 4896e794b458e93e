// What consoles are told of a camera, beside its RecordKind.
#pragma once

#include <cstdint>

namespace zn {

enum CameraType : uint32_t {
    kCameraPlain = 0x1,
    kCameraPtz = 0x2,
    kCameraIp = 0x8,
    kCameraTypeMark = 0x10000000,  // a bit beside the type, set and cleared by itself
};

// Bits.
enum CameraState : uint32_t {
    kCameraVideoLoss = 0x1,
    kCameraOff = 0x2,           // its owner does not use it
    kCameraNotConnected = 0x4,  // of an IP camera
    kCameraInstantRecording = 0x100,
    kCameraMarked = 0x200,  // by a console
    kCameraCovert = 0x10000000,
};

}  // namespace zn
