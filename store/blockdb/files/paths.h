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
// Reads the table key and the file's number from a file name with that extension, in capitals or
// not.
std::optional<std::pair<TableKey, uint32_t>> read_table_file_name(std::string_view name,
                                                                  std::string_view extension);
// "D:\ZNB\01\01000001": a table file and its index add their extensions.
std::u16string table_path(const std::u16string& storage, TableKey key, uint32_t file_id);

// Makes the channel's folder, but never the storage's own. When that is missing, the drive is gone,
// and files that are written to its path would fill another disk.
bool make_channel_folder(const std::u16string& storage, uint32_t channel);

// Identifies a folder by its device and inode number; 0 when there is no folder. While a file in
// the folder is open, no other folder gets the same value.
using FolderPlace = uint64_t;
FolderPlace place_of_folder(const std::u16string& folder);

// When less space than this is free, a record may have been refused because the drive is full, and
// not because it has failed.
constexpr uint64_t kLeastRoom = kLargestRecord + kTableFileStep;

// Whether a small file can be made there, brought to the disk and deleted again. Also true when the
// drive is only full, because overwriting makes room.
bool takes_files(const std::u16string& folder);

// Whether this user may not read or write something in the storage, because another user has copied
// it there or recorded there.
bool is_of_another_user(const std::u16string& storage);

// The path of an empty file. While a storage of the previous version is converted, the file shows
// that its event recordings were already merged into one table. It is deleted after the conversion:
// somebody may copy other old recordings there later, and those must still be merged.
std::u16string merged_mark(const std::u16string& storage);

// A drive's storage has one of three names. Recorders use only "D:\ZNB". What was given up with a
// console lies in "D:\ZNB_Release", and can be taken back there. "D:\ZNB_Free" was set aside: no
// recorder uses it unless its owner renames it.
constexpr char16_t kStorageFolder[] = u"ZNB";
std::u16string storage_path(char16_t drive);
std::u16string released_path(char16_t drive);
std::u16string freed_path(char16_t drive);

// Renames a folder that the database does not use (any more) to the first free name of
// "D:\ZNB_Free", "D:\ZNB_Free(1)" and so on; its recordings stay in it. False when it cannot be
// renamed, or while a recorder uses it.
bool move_aside(const std::u16string& folder);
// Renames a storage that no recorder uses, within its drive. fs_mov_dir() would open each of its
// files first, which takes minutes on a cold disk.
bool rename_storage(const std::u16string& from, const std::u16string& to);

}  // namespace zn
