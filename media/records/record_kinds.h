// Why a camera records. Each span of recordings in the store is of one of these kinds, consoles
// show them on timelines and over pictures, and a schedule says which are allowed.
#pragma once

#include <cstdint>

namespace zn {

// A camera records for only one of these reasons at a time, to which kRecPrealarm or kRecAudio may
// be added. Any other set of bits is a choice, such as the kinds that a schedule allows or a search
// looks for.
enum RecordKind : uint32_t {
    kRecNone = 0x0,
    kRecContinuous = 0x1,
    kRecMotion = 0x2,
    kRecAlarm = 0x4,
    kRecVideoLoss = 0x8,  // another camera has lost its picture
    kRecInstant = 0x10,   // an operator asked for it
    kRecPos = 0x20,
    kRecAtm = 0x40,
    kRecObjectWatch = 0x80,
    kRecPrealarm = 0x100,  // the part of an event's recording before the event
    kRecAudio = 0x200,     // sound, added to the kind of the pictures that it belongs to
};

constexpr uint32_t kRecEvents =
    kRecMotion | kRecAlarm | kRecVideoLoss | kRecInstant | kRecPos | kRecAtm | kRecObjectWatch;

}  // namespace zn
