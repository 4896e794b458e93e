// What can happen at a recorder: the numbers by which its scheduler, mails, alarm outputs and
// consoles know an event. The recording that follows from an event has another number, a
// RecordKind.
#pragma once

#include "media/records/record_kinds.h"

namespace zn {

enum EventKind : uint32_t {
    kEventMotion = 1,
    kEventAlarmIn = 2,
    kEventObjectWatch = 4,
    kEventVideoLoss = 32,
    kEventStorage = 64,  // only for mails and alarm outputs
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
