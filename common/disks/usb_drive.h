// Drives that are attached over USB. Letters may be upper or lower case. Functions return 1 or 0.
#pragma once

namespace zn {

int IsUsbDrive(char16_t letter);
int IsExistUsbDrive();  // ignores A: and B:
// Writes out what is still in memory and detaches the drive. While programs have files open on it,
// tries three times, half a second apart.
int RemoveUsbDrive(char16_t letter);

}  // namespace zn
