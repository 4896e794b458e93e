// The rows of the file panel: what a folder holds, or the drives.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace zn {

struct FileEntry {
    enum Kind { kDrive, kFolder, kFile };
    Kind kind;
    std::u16string path, name, type;
    uint64_t size = 0, free = 0;  // of a drive, its total and what is left
    uint32_t attributes = 0;
    int64_t modified = 0;  // seconds since 1970

    // The columns of a file or folder are name, size, type and modified. Those of a drive are name,
    // type, total and free.
    std::u16string text(int column) const;
};
constexpr int kFileColumns = 4;

std::vector<FileEntry> entries_of_folder(const std::u16string& folder);
std::vector<FileEntry> entries_of_drives();

// In ascending order, folders come before files, and equal entries are in the order of their names.
// Sizes are the other way round: ascending order begins with the largest.
void sort_entries(std::vector<FileEntry>& entries, int column, bool ascending);

std::u16string size_text(uint64_t bytes, int decimals = 2);  // "512 Bytes", "1.50 KB"

// "D:\a" and "b" give "D:\a\b".
std::u16string joined_path(const std::u16string& folder, const std::u16string& name);

}  // namespace zn
