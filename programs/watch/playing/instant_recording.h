// Has the selected camera recorded whatever its schedule says, or no longer.
#pragma once

namespace zn {

class WchFrame;

void toggle_instant_recording(WchFrame& frame);

}  // namespace zn
