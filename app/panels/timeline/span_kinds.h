// Why a span of a timeline was recorded, for the user: RecordKind bits as texts and colours.
#pragma once

#include "services/packets/store_bodies.h"

namespace zn {

uint32_t kinds_of(const PKB_TIMELINE_RSP::Span& span);

// Continuous recording and sound are no events.
constexpr bool is_event(uint32_t kinds) {
    return kinds != 0 && kinds != kRecContinuous && (kinds & kRecAudio) == 0;
}

// In the user's language. If pre-alarm is among several kinds, the text is that of pre-alarm;
// otherwise, if sound is among them, that of sound. Any other mixture gives "Other".
const char16_t* event_text(uint32_t kinds);

// The type that TmlnCtrl::AddRec gets for a span of these kinds. It decides the span's colour.
int timeline_type(uint32_t kinds);

}  // namespace zn
