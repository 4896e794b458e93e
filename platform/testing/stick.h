// A stick for tests, on a PC that has none.
#pragma once

#include <string>

namespace zntest {

// Mounts an empty disk as the only stick; U: stands for the folder of all sticks. Only this program
// and those that it starts see the mounts, which end with them. Returns the stick's folder, or ""
// where a program may not mount.
std::string mount_stick();

}  // namespace zntest
