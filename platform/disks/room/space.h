// How much lies on each drive with a limit. Whoever asks looks at its files, about once a second:
// so it doesn't matter who has made or deleted them.
#pragma once

#include <cstdint>
#include <string>

namespace platform {

// Whether a drive with a limit has room for so much more. Others are not asked.
bool has_room(char16_t drive, int64_t bytes);
// How much lies in a folder now, from the program that records there: after some months it has a
// million files, and to look at each takes minutes on a cold disk. So it is believed, for ten
// minutes. Only for a folder right in that of its drive, one on each.
void tell_length(const std::string& native_folder, int64_t bytes);
// Tells it to the other programs. What they share lies on the system's disk, which may hang: so
// this is not for a thread that records.
void share_lengths();

}  // namespace platform
