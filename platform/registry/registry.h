// The registry of the PC: keys like folders, and values in them, for the settings that programs
// find without knowing each other. Names are found whatever their case.
//
// Each value is a file of its own and is replaced whole, so a program that is killed leaves the old
// value or the new, and two programs that write never spoil each other's work.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

enum HKEY : uint32_t {
    HKEY_CLASSES_ROOT = 0x80000000,
    HKEY_CURRENT_USER,
    HKEY_LOCAL_MACHINE,
    HKEY_USERS,
    HKEY_PERFORMANCE_DATA,
    HKEY_CURRENT_CONFIG,
    HKEY_DYN_DATA,
};

enum class RegistryType : uint32_t { kText = 1, kBytes = 3, kNumber = 4 };

struct RegistryValue {
    RegistryType type;
    std::string data;  // text in UTF-16 with its terminator

    std::u16string text() const;  // "" for other types
};

// Keys are named like "SOFTWARE\Zorvane". A value without a name is the key's own.
bool has_registry_key(HKEY root, std::u16string_view key);
bool make_registry_key(HKEY root, std::u16string_view key);
// Removes the key and its values. False when there are keys below it, and when it does not exist.
bool remove_registry_key(HKEY root, std::u16string_view key);

// The names of the keys below a key, in upper case and in order.
std::vector<std::u16string> registry_keys(HKEY root, std::u16string_view key);

// Makes the key when it is missing. True when the value is on the disk.
bool write_registry(HKEY root, std::u16string_view key, std::u16string_view name,
                    const RegistryValue& value);
// True when there is no such value afterwards.
bool remove_registry_value(HKEY root, std::u16string_view key, std::u16string_view name);
std::optional<RegistryValue> read_registry(HKEY root, std::u16string_view key,
                                           std::u16string_view name);

}  // namespace platform
