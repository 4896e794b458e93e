// Constants about events, cameras and alarm contacts, for all who deal with the scheduler.
#pragma once

#include "media/records/camera_count.h"
#include "media/records/event_kinds.h"

namespace zn {

// The scheduler's answer in place of a RecordKind: the picture is one too many for the camera's
// rate.
constexpr uint32_t kRecNotDue = 768;

constexpr int kScheduledCameras = kMostCameras;
constexpr int kAlarmContacts = 16;  // inputs, and as many outputs

constexpr bool has_bit(uint64_t set, int bit) { return bit >= 0 && bit < 64 && (set >> bit & 1); }

}  // namespace zn
