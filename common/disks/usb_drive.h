// Drives that are attached over USB. Letters in either case; results are 1 and 0.
#pragma once

namespace zn {

int IsUsbDrive(char16_t letter);
int IsExistUsbDrive();  // A: and B: do not count
// Writes out what is still in memory and takes the drive off. Tries three times, half a second
// apart, while programs have files open on it.
int RemoveUsbDrive(char16_t letter);

}  // namespace zn
