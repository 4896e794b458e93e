// Where the files of a storage lie.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "store/blockdb/formats.h"

namespace zn {

// "D:\ZNB" and channel 0 give "D:\ZNB\01".
std::u16string channel_folder(const std::u16string& storage, uint32_t channel);
// "01000001" for table 1, channel 0, file 1.
std::u16string table_file_name(TableKey key, uint32_t file_id);
// The other way, from the system's name of a file with that extension, whatever their case.
std::optional<std::pair<TableKey, uint32_t>> read_table_file_name(std::string_view name,
                                                                  std::string_view extension);
// "D:\ZNB\01\01000001": a table file and its index add their extensions.
std::u16string table_path(const std::u16string& storage, TableKey key, uint32_t file_id);

// Makes the channel's folder, but never the storage's own: without that the drive is gone, and what
// is written to its place fills another disk.
bool make_channel_folder(const std::u16string& storage, uint32_t channel);

// Made of the folder's device and its number there; 0 without one. While a file in it is open, no
// other folder has the same.
using FolderPlace = uint64_t;
FolderPlace place_of_folder(const std::u16string& folder);

// Where less is free, a record may be refused for want of room.
constexpr uint64_t kLeastRoom = kLargestRecord + kTableFileStep;

// Whether a small file can be made there, brought to the disk and deleted again. That a drive is
// full is no failure: overwriting makes room.
bool takes_files(const std::u16string& folder);

// Whether a file or folder there is closed to this user: somebody may have copied it, or recorded
// there, as another one.
bool is_of_another_user(const std::u16string& storage);

// A file that says how far the recordings of the version before were converted. It goes once the
// schema is one of this version: a copy of old recordings may lie there later.
std::u16string merged_mark(const std::u16string& storage);

// Renames a folder that is no storage of the database to the first free one of "D:\ZNB_Free",
// "D:\ZNB_Free(1)" and so on; nothing in it is touched. False while a recorder uses it.
bool move_aside(const std::u16string& folder);
// For one that no recorder uses, on its own drive. fs_mov_dir() would open each of its files first,
// which takes minutes on a cold disk.
bool rename_storage(const std::u16string& from, const std::u16string& to);

}  // namespace zn
