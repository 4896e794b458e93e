// A stick for tests, on a PC that has none.
#pragma once

#include <string>

namespace zntest {

// Mounts an empty disk as the only one of the sticks, for which U: stands. The mounts are this
// program's own, and end with it. Its folder, or "" where a program may not mount.
std::string mount_stick();

}  // namespace zntest
