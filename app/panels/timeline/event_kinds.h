// Why something was recorded: the bits of PKB_TIMELINE_RSP::Cause::kind.
#pragma once

#include "services/packets/store_bodies.h"

namespace zn {

enum EventKind : uint32_t {
    kEventContinuous = 0x1,
    kEventMotion = 0x2,
    kEventAlarm = 0x4,
    kEventVideoLoss = 0x8,
    kEventInstant = 0x10,
    kEventPos = 0x20,
    kEventAtm = 0x40,
    kEventObject = 0x80,
    kEventPreAlarm = 0x100,
    kEventAudio = 0x200,
};

uint32_t kinds_of(const PKB_TIMELINE_RSP::Span& span);

// Continuous recording and sound are no events.
constexpr bool is_event(uint32_t kinds) {
    return kinds != 0 && kinds != kEventContinuous && (kinds & kEventAudio) == 0;
}

// In the user's language; several kinds at once are "Other".
const char16_t* event_text(uint32_t kinds);

// The one type of TmlnCtrl in whose colour a span of these kinds is drawn.
int timeline_type(uint32_t kinds);

}  // namespace zn
