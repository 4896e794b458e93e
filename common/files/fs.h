// Paths, folders and files. Results are 1 and 0; a buffer for a path holds 1024 characters.
#pragma once

#include "common/types.h"
#include "platform/files/entries.h"

namespace zn {

constexpr int kPathSize = 1024;

using enum platform::FileAttributes;

int fs_attr_get(const char16_t* path, uint32_t* attributes);
int fs_attr_set(const char16_t* path, uint32_t attributes);
int fs_attr_mod(const char16_t* path, uint32_t set, uint32_t clear);
int fs_is_exist(const char16_t* path);
int fs_is_dir(const char16_t* path);
int fs_is_dir_empty(const char16_t* path);

// These only work on texts and look at no disk. A `path` that isn't const is changed in place.
// Outputs may be null.
void fs_path_split(const char16_t* path, char16_t* drive, char16_t* folder, char16_t* name,
                   char16_t* extension);
void fs_path_make(char16_t* out, const char16_t* drive, const char16_t* folder,
                  const char16_t* name, const char16_t* extension);
void fs_get_fn(char16_t* out, const char16_t* path);
void fs_chg_fn(char16_t* path, const char16_t* file_name);
void fs_add_fn(char16_t* path, const char16_t* name);
void fs_del_fn(char16_t* path);
void fs_get_ext(char16_t* out, const char16_t* path);
void fs_chg_ext(char16_t* path, const char16_t* extension);
void fs_add_ext(char16_t* path, const char16_t* extension);
void fs_del_ext(char16_t* path);
void fs_chg_dir_up(char16_t* path);
void fs_chg_dir_dn(char16_t* path, const char16_t* folder);
void fs_dir_to_fn(char16_t* path);  // removes the backslash at the end, except from "C:\" and "\"
void fs_fn_to_dir(char16_t* path);  // adds the backslash at the end if it is missing
int fs_path_full(char16_t* out, const char16_t* path);

int fs_mak_dir(const char16_t* path);  // with all its parents
int fs_clr_dir(const char16_t* path);
int fs_del_dir(const char16_t* path);
// With `recurse` 1, level 0 deletes the folder with all in it, 1 only what is in it, 2 only what is
// in its subfolders, and so on. With `recurse` 0, subfolders stay: levels 0 and 1 delete the files
// in the folder, and level 0 also the folder itself if it is empty then.
int fs_del_dir(const char16_t* path, int recurse, int level);
int fs_del_file(const char16_t* path);
int fs_cpy_file(const char16_t* from, const char16_t* to);  // replaces an old `to`
int fs_mov_file(const char16_t* from, const char16_t* to);  // fails when `to` exists
int fs_ren_file(const char16_t* path, const char16_t* file_name);
int fs_mov_dir(const char16_t* from, const char16_t* to);

// Replaces the whole file or leaves it as it was, even if the PC stops in between: writes beside
// the file, flushes, renames. Programs that read the old file go on reading it. Returns 0 while a
// program has the file open to write.
int fs_replace_file(const char16_t* path, const void* data, size_t size);
// The same for a small file that must not exist yet: of two programs that make it, one succeeds.
int fs_create_file(const char16_t* path, const void* data, size_t size);
// Deletes a recording even while other programs have it open. Its space is free at once, and they
// find an empty file. The name in `path` must have its exact case.
int fs_del_recording(const char16_t* path);

struct ffdata {
    uint32_t attributes;
    uint64_t size;
    char16_t name[kPathSize];
};

// Search for a pattern like "C:\a\*.txt". Names come sorted without regard to case, without "." and
// "..".
Param fs_find_first(const char16_t* pattern, ffdata* found);  // 0 when nothing matches
int fs_find_next(Param search, ffdata* found);
void fs_find_close(Param search);

Param fs_dll_load(const char16_t* path);
void* fs_dll_get_proc(Param library, const char* name);
void fs_dll_free(Param library);

}  // namespace zn
