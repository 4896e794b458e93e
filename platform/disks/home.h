// Whether the disk of a drive is there.
//
// A drive may be a folder on its disk. While that is not mounted, a folder of the same name may lie
// below, on another disk: what is written there is hidden as soon as the right one comes. So it is
// remembered, also for the next start, where the disk was mounted when the drive was recorded to.
#pragma once

namespace platform {

void remember_home(char16_t drive);

// True when a disk is mounted just at the drive's folder, or where it was remembered. This holds
// even when somebody has deleted the folder, or the owner has given the drive another folder since.
// False when nothing is known.
bool is_home(char16_t drive);

// The letter that the drive has now, also while it is away. Its owner may have given it another
// one: then it has no line any more, and another letter has the folder in which it was recorded to.
// 0 when that takes no recordings.
char16_t letter_now(char16_t drive);

}  // namespace platform
