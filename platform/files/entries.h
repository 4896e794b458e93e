// What folders hold: names, attributes, deletion, copies and moves. Native paths.
//
// All answer false when nothing was done. Share flags are honoured, lengths are counted on their
// drives, and nothing that a link names is ever deleted, moved or replaced. What a name is and
// holds (entry_info, set_attributes, read_folder, the source of a copy) is that of the file or
// folder behind the link.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace platform {

enum FileAttributes : uint32_t {
    kAttrReadOnly = 0x1,
    kAttrHidden = 0x2,
    kAttrSystem = 0x4,
    kAttrFolder = 0x10000,
};

struct EntryInfo {
    uint32_t attributes;
    uint64_t size;
};
std::optional<EntryInfo> entry_info(const std::string& path);
// Not a link to one.
bool is_real_folder(const std::string& path);
// Read-only, hidden and system become as given. Where they cannot be kept, that succeeds, too.
bool set_attributes(const std::string& path, uint32_t attributes);

// For its owner alone. Fails with EEXIST when something has the name.
bool make_folder(const std::string& path);
// What is made in somebody's folder is his: who has started a program with sudo, once, must be able
// to go on as himself.
void give_to_owner(const std::string& path);

// All names but "." and ".."; nothing when the folder cannot be read to its end.
std::optional<std::vector<std::string>> read_folder(const std::string& folder);
// The same for those who only look for a name: what cannot be read has none.
std::vector<std::string> names_in(const std::string& folder);

bool remove_file(const std::string& path);
// For files that others may have open and nobody needs any more: cuts the file to length 0, too, so
// that its space comes back at once. Only the file's last name does that, and never a link.
bool remove_open_file(const std::string& path);
// An empty folder, or a link to any.
bool remove_folder(const std::string& path);

// Replaces the target at once and whole; fails when somebody is writing it.
bool copy_file(const std::string& from, const std::string& to);
// Fails when the target exists.
bool move_file(const std::string& from, const std::string& to);
// Only on its own drive.
bool move_folder(const std::string& from, const std::string& to);
// As replace_file, for the files of the suite: keeps attributes, and fails like copy_file.
// `is_right` is asked last, when the new file lies beside the old one.
bool replace_content(
    const std::string& path, std::string_view content,
    const std::function<bool()>& is_right = [] { return true; });
// As create_file.
bool create_content(const std::string& path, std::string_view content);

}  // namespace platform
