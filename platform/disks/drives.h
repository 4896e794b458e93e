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

// A letter in either case as the drive table has it: in upper case. 0 for what is no letter.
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
    // A disk is mounted at the folder. Without one the drive would look empty, and what is written
    // would go to the disk below: it is gone instead. Set by itself once a disk was seen there, and
    // always for the folder of all sticks.
    bool mounted = false;
    bool off = false;  // a program took it off; never set in what drives() tells
    // As drives() tells it: where new files go, which is the folder, or of the sticks in it the one
    // that came last.
    std::string place = "";
    bool operator==(const Drive&) const = default;
};

// Fixed drives that are not on USB are.
inline bool is_for_recordings(const Drive& drive) {
    return drive.kind == DriveKind::kFixed && !drive.usb && drive.letter != u'Z';
}

// The drives that are there, in the order of their letters. What a program changes is seen by all
// at once, what somebody changes with an editor, or mounts, soon.
using DriveTable = std::vector<Drive>;
std::shared_ptr<const DriveTable> drives();
std::shared_ptr<const Drive> find_drive(char16_t letter);  // null when there is none
// Whether the table has a line for it, also while the drive is gone.
bool has_drive_line(char16_t letter);
// Asks the drive for something that needs its disk. For this program, one that has not done it
// within seconds is gone until it has: whatever is asked of a disk that hangs does not come back.
// Without `leaves` it stays: for whoever only makes a list, while the drive may be recorded to.
bool drive_answers(char16_t letter, bool leaves = true);
bool any_drive_hangs();  // also one that is gone for that reason
// Of network folders and sticks, those that hang are gone for this program until they answer. For
// windows, before they ask each drive for something.
void leave_drives_that_hang();
// The drive with the longest folder that holds this native path.
char16_t drive_of(std::string_view native_path);

// Changes the drive's line in the table, or adds one. False when it cannot be written. Tests give
// themselves a drive with it that is soon full, by its limit.
bool set_drive(const Drive& drive);
// Takes the drive off the PC as if it was pulled out: files that are open on it fail, too. It is
// back when its disk is mounted again, or by set_drive.
bool detach_drive(char16_t letter);
// Tells how much was recorded on the drive, before anything goes there. More than its limit allows
// came with another disk, or the limit is a slip: until its owner has confirmed it, none holds.
void doubt_limit(char16_t letter, uint64_t recorded);
// As the table was when this process last looked; for those who hold files open.
bool is_attached(char16_t letter);
bool is_limited(char16_t letter);

struct DriveSpace {
    uint64_t total;
    uint64_t free;  // the smaller of what the disk has and what the limit leaves
};

// Cheap enough to ask a thousand times a second. None for a drive that is gone. With a limit, its
// files are looked at about once a second; for more than can be looked at within `patience` an
// earlier figure holds.
std::optional<DriveSpace> drive_space(
    char16_t letter, std::chrono::milliseconds patience = std::chrono::milliseconds(300));

}  // namespace platform
