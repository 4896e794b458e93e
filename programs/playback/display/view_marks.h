// What the views tell beside their pictures: why each was recorded, and whose events are listed. A
// camera that has nothing to play shows nothing.
#pragma once

#include "services/packets/store_bodies.h"

namespace zn {

class MdDisp;

// For the idle update. Played pictures do not say why they were recorded, so the day's timeline is
// asked; that may be null.
void update_view_marks(MdDisp& display, const PKB_TIMELINE_RSP* timeline);

// The RecordKind bits of a camera's pictures at that time; 0 where it has none.
uint32_t recorded_for(const PKB_TIMELINE_RSP& timeline, int camera, utime time);
// Whether the cursor has left the picture of that time behind, and no other follows.
bool is_outdated(const PKB_TIMELINE_RSP& timeline, int camera, utime picture, utime cursor);

}  // namespace zn
