// Switches instant recording of the selected camera on or off: it is recorded whatever its schedule
// says.
#pragma once

namespace zn {

class WchFrame;

void toggle_instant_recording(WchFrame& frame);

}  // namespace zn
