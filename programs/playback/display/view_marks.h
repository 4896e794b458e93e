// Marks the views. A letter says why the picture was recorded. A frame surrounds the camera whose
// events are listed. During playback, the view of a camera without recordings at this time is
// emptied.
#pragma once

#include "services/packets/store_bodies.h"

namespace zn {

class MdDisp;

// For the idle update. Played pictures don't say why they were recorded, so this looks into the
// day's timeline, which may be null.
void update_view_marks(MdDisp& display, const PKB_TIMELINE_RSP* timeline);

// The RecordKind bits of a camera's pictures at that time; 0 where it has none.
uint32_t recorded_for(const PKB_TIMELINE_RSP& timeline, int camera, utime time);
// Whether the cursor has moved away from a camera's picture, and the camera has no recording near
// the cursor. `picture` is the picture's time.
bool is_outdated(const PKB_TIMELINE_RSP& timeline, int camera, utime picture, utime cursor);

}  // namespace zn
