// The drive table: which folder stands behind a drive letter, and how much may lie in it.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The letter in upper case, as the drive table has it; 0 for what is no letter.
constexpr char16_t drive_letter(char16_t c) {
    const char16_t letter = c >= 'a' && c <= 'z' ? c - ('a' - 'A') : c;
    return letter >= 'A' && letter <= 'Z' ? letter : 0;
}

enum class DriveKind { kFixed, kRemovable, kNetwork, kDisc };

struct Drive {
    char16_t letter;
    DriveKind kind;
    bool usb;
    bool formattable;
    std::u16string label;
    std::string folder;  // without a slash at the end: "" for all files of the system
    uint64_t limit;      // bytes, 0 for none
    // The drive is a disk that is mounted at the folder. While no disk is mounted there, the drive
    // is gone, because the folder would look empty, and what is written would go to the disk below.
    // drives() notes this in the table once it has seen a disk there. Always true for the drive of
    // all USB sticks, whose folder is sticks_folder().
    bool mounted = false;
    bool off = false;  // a program took it off; never set in what drives() returns
    // Where new files go: to the folder, or to the stick in it that came last. Set by drives().
    std::string place = "";
    bool operator==(const Drive&) const = default;
};

// Recordings go to fixed drives that are not on USB, but never to Z:, which stands for all files of
// the system.
inline bool is_for_recordings(const Drive& drive) {
    return drive.kind == DriveKind::kFixed && !drive.usb && drive.letter != u'Z';
}

// The drives that are there, in the order of their letters. All programs see at once what one of
// them changes, and soon what somebody edits or mounts.
using DriveTable = std::vector<Drive>;
std::shared_ptr<const DriveTable> drives();
std::shared_ptr<const Drive> find_drive(char16_t letter);  // null when there is none
// Whether the table has a line for the drive, also while the drive is gone.
bool has_drive_line(char16_t letter);
// Asks the drive for something that needs its disk. False when it does not answer within 3 s. Then
// the drive is gone for this program until it answers, because a call to a disk that hangs does not
// come back. With `leaves` false the drive stays. That is for callers that only want to know,
// because the recorder may be recording to the drive.
bool drive_answers(char16_t letter, bool leaves = true);
bool any_drive_hangs();  // also one that is gone for that reason
// Looks for network folders and sticks that hang. They are gone for this program until they answer.
// Code that asks each drive for something calls this first.
void leave_drives_that_hang();
// The drive with the longest folder that holds this native path.
char16_t drive_of(std::string_view native_path);

// Changes the drive's line in the table, or adds one. False when it cannot be written. With a small
// limit, tests make a drive that is soon full.
bool set_drive(const Drive& drive);
// Takes the drive off the PC as if it was pulled out: files that are open on it fail, too. It is
// back when its disk is mounted again, or by set_drive.
bool detach_drive(char16_t letter);
// The store calls this with the size of the recordings that it finds on the drive, before it
// records there. When they take more than the limit allows, they came with another disk, or the
// limit is a slip. Then the drive has no limit until the owner has confirmed it.
void doubt_limit(char16_t letter, uint64_t recorded);
// Whether the drive was there, or had a limit, when this program last read the table. For programs
// that hold files open, because it is cheap.
bool is_attached(char16_t letter);
bool is_limited(char16_t letter);

struct DriveSpace {
    uint64_t total;
    uint64_t free;  // the smaller of what the disk has and what the limit leaves
};

// Nothing for a drive that is gone. Cheap enough to ask a thousand times a second: the files of a
// drive with a limit are counted about once a second. When that takes longer than `patience`, an
// earlier figure holds.
std::optional<DriveSpace> drive_space(
    char16_t letter, std::chrono::milliseconds patience = std::chrono::milliseconds(300));

}  // namespace platform
