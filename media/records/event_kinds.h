// What can happen at a recorder, as its scheduler, mails, alarm outputs and consoles are told. A
// recording that follows from an event has a number of its own.
#pragma once

#include "media/records/record_kinds.h"

namespace zn {

enum EventKind : uint32_t {
    kEventMotion = 1,
    kEventAlarmIn = 2,
    kEventObjectWatch = 4,
    kEventVideoLoss = 32,
    kEventStorage = 64,  // of mails and alarm outputs only
};

constexpr RecordKind record_kind_of(EventKind kind) {
    switch (kind) {
        case kEventMotion:
            return kRecMotion;
        case kEventAlarmIn:
            return kRecAlarm;
        case kEventObjectWatch:
            return kRecObjectWatch;
        case kEventVideoLoss:
            return kRecVideoLoss;
        case kEventStorage:
            break;
    }
    return kRecNone;
}

}  // namespace zn
