// How much lies on each drive: counted once by a program that asks, then kept by the changes that
// all programs of the PC report.
#pragma once

#include <cstdint>
#include <string>

namespace platform {

// Whoever changes the length of files on a drive tells it here.
void count_change(char16_t drive, int64_t bytes);
// The counts that programs share lie on the system's disk, which may hang. In a program that has
// one of these, nobody waits for it who changes a file: Report does, so call it again and again.
class LateCounts {
 public:
    LateCounts();
    ~LateCounts();
    LateCounts(const LateCounts&) = delete;
    LateCounts& operator=(const LateCounts&) = delete;
    void Report();
};
// Whether the drive's limit leaves room for so much more. What the disk has is not asked.
bool has_room(char16_t drive, int64_t bytes);
// About how much lies in a folder now, from whoever knows it anyway. After some months a recorder
// has a million files, and to look at each takes minutes on a cold disk. So it is believed where
// there are many; a few are counted. One folder a drive.
void tell_length(const std::string& native_folder, int64_t bytes);
// Somebody will tell it soon, and needs the disk until then: its many files are left alone.
void await_length(char16_t drive);

}  // namespace platform
