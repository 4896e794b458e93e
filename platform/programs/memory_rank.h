// Which program the kernel ends when memory runs out.
#pragma once

namespace platform {

// Has the kernel end this program before the recorder. The user can start this program again, but
// what was not recorded is lost.
void go_before_recorder();

}  // namespace platform
