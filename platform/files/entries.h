// What folders hold: names, attributes, deletion, copies and moves. Native paths.
//
// The functions return false on failure. They respect share flags, except for remove_open_file, and
// count the lengths of files towards the limit of their drive. They never delete, move or replace
// what a link leads to. But entry_info, set_attributes, read_folder and the source of a copy follow
// links.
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
// Whether the path is a folder, and not a link to one.
bool is_real_folder(const std::string& path);
// Sets read-only, hidden and system as given. Succeeds also on a disk that cannot keep them.
bool set_attributes(const std::string& path, uint32_t attributes);

// Makes a folder for its owner alone. Fails with EEXIST when something has the name.
bool make_folder(const std::string& path);
// Gives a file or folder that root has made to the owner of the folder in which it lies. So a user
// who has once started a program with sudo can start it without sudo afterwards.
void give_to_owner(const std::string& path);

// All names but "." and ".."; nothing when the folder cannot be read to its end.
std::optional<std::vector<std::string>> read_folder(const std::string& folder);
// The same for callers who only look for a name: a folder that cannot be read counts as empty.
std::vector<std::string> names_in(const std::string& folder);

bool remove_file(const std::string& path);
// Deletes a file that others may have open and nobody needs any more, and cuts it to length 0, so
// that its space comes back at once. Doesn't cut a file that has a second name, nor what a link
// leads to.
bool remove_open_file(const std::string& path);
// Removes an empty folder, or a link to any folder.
bool remove_folder(const std::string& path);

// Replaces the target in one step, once the copy is whole. Fails when somebody is writing the
// target.
bool copy_file(const std::string& from, const std::string& to);
// Both moves fail when the target exists. When it is the source's own path, they succeed and do
// nothing.
bool move_file(const std::string& from, const std::string& to);
// Also fails when the target is on another drive.
bool move_folder(const std::string& from, const std::string& to);
// Like replace_file(), but keeps the attributes, respects the drive's limit, and replaces no
// read-only file. Once the new file is written beside the old one, asks `is_right` whether to
// replace the old one.
bool replace_content(
    const std::string& path, std::string_view content,
    const std::function<bool()>& is_right = [] { return true; });
// Like create_file(), but respects the drive's limit.
bool create_content(const std::string& path, std::string_view content);

}  // namespace platform
