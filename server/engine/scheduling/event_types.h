// Why a camera records, and what can happen. The two lists use different numbers for the same
// thing: an alarm is event kind 2 and record type 4.
#pragma once

#include <cstdint>

namespace zn {

// Also the bits of what a camera's schedule allows, and the kinds of spans on the timeline.
enum RecordType : uint32_t {
    kRecNone = 0,
    kRecContinuous = 1,
    kRecMotion = 2,
    kRecAlarm = 4,
    kRecVideoLoss = 8,  // another camera has lost its picture
    kRecInstant = 16,   // an operator asked for it
    kRecPos = 32,
    kRecObjectWatch = 128,
    kRecPrealarm = 256,
    kRecAudio = 512,   // a bit beside the others, in what consoles are told
    kRecNotDue = 768,  // the picture is one too many for the camera's rate
};

enum EventKind : uint32_t {
    kEventMotion = 1,
    kEventAlarmIn = 2,
    kEventObjectWatch = 4,
    kEventVideoLoss = 32,
    kEventStorage = 64,  // of mails and alarm outputs only
};

constexpr int kScheduledCameras = 32;
constexpr int kAlarmContacts = 16;  // inputs, and as many outputs

constexpr bool has_bit(uint64_t set, int bit) { return bit >= 0 && bit < 64 && (set >> bit & 1); }

}  // namespace zn
