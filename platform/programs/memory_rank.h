// Which program the kernel ends when memory runs out.
#pragma once

namespace platform {

// Has the kernel end this program before a recorder on the same PC: its windows come back with a
// click, what was not recorded does not.
void go_before_recorder();

}  // namespace platform
