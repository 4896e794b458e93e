// What the writers of backups need of folders and files.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "client/media/backup/backup_kinds.h"

namespace zn {

// How many bytes a backup may write to the folder: the free space, less what is kept for recordings
// on the same disk. Asks about the folder and not about its drive, whose root may lie on another
// disk. Nothing when the folder is gone.
std::optional<uint64_t> free_space(const std::u16string& folder);

// The bytes of all files in the folder and below it.
uint64_t size_of_folder(const std::u16string& folder);

// The bytes that recordings of that size take as this kind of backup, with the viewer if it has
// one. For AVI files this is only an estimate, because their pictures are encoded anew.
uint64_t size_of_copy(const BakKind& kind, uint64_t recordings);

// Forces a closed file to the drive: a stick is pulled as soon as the backup says that it is done.
bool flush_file(const std::u16string& path);

// Where a file of the suite lies: a program, a library or a plug-in, by its name below the program
// folder. "" when this PC does not have it.
std::u16string find_suite_file(const std::u16string& name);

}  // namespace zn
