// The message by which the programs of the PC learn that old recordings were overwritten.
#pragma once

namespace zn {

// "ZN_STOP_FRAME_MSG" with 0 and 1 to every top-level window. What was overwritten, the engine
// tells (BDBEngine::GetCoreState).
void broadcast_stop_frame();

}  // namespace zn
