// Which program the kernel ends when memory runs out.
#pragma once

namespace platform {

// Has the kernel end this program before a recorder on the same PC. The user can start this program
// again, but what was not recorded is lost.
void go_before_recorder();

}  // namespace platform
