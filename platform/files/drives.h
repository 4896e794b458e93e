// The drive table: which folder stands behind a drive letter, and how much may lie in it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace platform {

enum class DriveKind { kFixed, kRemovable, kNetwork, kDisc };

struct Drive {
    char16_t letter;  // upper case
    DriveKind kind;
    bool usb;
    bool formattable;
    std::u16string label;
    std::string folder;
    uint64_t limit;  // bytes, 0 for none
};

// In the order of their letters. The table is read again when its file has changed.
std::vector<Drive> drives();
std::optional<Drive> find_drive(char16_t letter);

struct DriveSpace {
    uint64_t total;
    uint64_t free;  // the smaller of what the disk has and what the limit leaves
};

// Cheap enough to ask a thousand times a second. None for a drive that is gone.
std::optional<DriveSpace> drive_space(char16_t letter);

// Empties the folder of a drive that the table marks as formattable, and never touches a device.
bool format_drive(char16_t letter, const std::u16string& label);

}  // namespace platform
