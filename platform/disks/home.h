// Whether the disk of a drive is there.
//
// A drive may be a folder on its disk. While the disk is not mounted, another disk may have a
// folder with the same path, and what is written there is hidden as soon as the right disk is
// mounted. So this remembers, also for the next start, where the disk was mounted when the drive
// was recorded to.
#pragma once

namespace platform {

void remember_home(char16_t drive);

// True when a disk is mounted at the drive's folder itself, or when the folder lies below the same
// mount point as at remember_home(), even if somebody has deleted the folder. Also true when the
// owner has since given the drive another folder that exists. False when nothing is known.
bool is_home(char16_t drive);

// The letter that the drive has now, even while it is away. When its owner has changed the letter
// in the drive table, this finds the new letter by the drive's folder. Returns 0 when the drive
// takes no recordings under the new letter.
char16_t letter_now(char16_t drive);

}  // namespace platform
