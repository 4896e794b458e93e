#include "common/files/fs.h"

#include <dlfcn.h>
#include <link.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <string>

#include "common/files/file_io.h"
#include "platform/files/entries.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"

namespace zn {
namespace {

std::string found(const char16_t* path) { return path ? platform::find_path(path) : ""; }

bool is_link(const std::string& path) {
    struct stat info;
    return lstat(path.c_str(), &info) == 0 && S_ISLNK(info.st_mode);
}

bool is_folder(const std::string& path) {
    struct stat info;
    return stat(path.c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}

// Makes the folder in which `path` lies, with all its parents.
int make_parent(const char16_t* path) {
    const std::u16string folder = platform::folder_of(platform::full_path(path));
    return !folder.empty() && fs_mak_dir(folder.c_str());
}

// The path to which `from` moves. When only the case of its name changes, found() gives the old
// name, so the name is taken as `to` writes it.
std::string new_place(const std::string& from, const char16_t* to) {
    const std::string place = found(to), named = platform::native_path(to);
    return place == from ? platform::folder_of(from) + platform::name_of(named) : place;
}

bool is_drive(const std::string& native) { return native.ends_with('/'); }

// A folder whose content may be deleted: no link, and not the whole system.
bool is_own_tree(const std::string& folder) {
    return is_folder(folder) && !is_link(folder) && folder != "/";
}

int remove_tree(const std::string& folder);

int empty_tree(const std::string& folder) {
    const auto names = platform::read_folder(folder);
    if (!names) return 0;
    int all = 1;
    for (const std::string& name : *names) {
        const std::string inner = folder + '/' + name;
        all &= is_folder(inner) ? remove_tree(inner) : platform::remove_file(inner);
    }
    return all;
}

int remove_tree(const std::string& folder) {
    return (is_link(folder) || empty_tree(folder)) && platform::remove_folder(folder);
}

int remove_levels(const std::string& folder, int recurse, int level) {
    const auto names = platform::read_folder(folder);
    if (!names) return 0;
    int all = 1;
    for (const std::string& name : *names) {
        const std::string inner = folder + '/' + name;
        if (!is_folder(inner)) {
            if (level <= 1) all &= platform::remove_file(inner);
        } else if (recurse == 1) {
            all &= is_link(inner) ? level > 1 || platform::remove_folder(inner)
                                  : remove_levels(inner, recurse, level - 1);
        }
    }
    return level > 0 ? all : platform::remove_folder(folder);
}

// Whether the file is as long as its headers say. The loader maps that much, and a page past the
// file's end would kill the program.
bool is_whole_library(const char16_t* path) {
    FileIO file;
    ElfW(Ehdr) head;
    if (!file.Open(path, kFileRead | kFileShareRead | kFileShareWrite | kFileShareDelete) ||
        file.ReadAt(0, &head, sizeof head) != sizeof head) {
        return false;
    }
    const uint64_t size = file.GetFileSize64();
    const auto is_there = [size](uint64_t start, uint64_t length) {
        return start <= size && length <= size - start;
    };
    ElfW(Phdr) part;
    if (!is_there(head.e_phoff, head.e_phnum * sizeof part)) return false;
    for (int i = 0; i < head.e_phnum; ++i) {
        if (file.ReadAt(head.e_phoff + i * sizeof part, &part, sizeof part) != sizeof part ||
            !is_there(part.p_offset, part.p_filesz)) {
            return false;
        }
    }
    return true;
}

}  // namespace

int fs_attr_get(const char16_t* path, uint32_t* attributes) {
    const auto info = platform::entry_info(found(path));
    if (info && attributes) *attributes = info->attributes;
    return info.has_value();
}

int fs_attr_set(const char16_t* path, uint32_t attributes) {
    const std::string native = found(path);
    const auto info = platform::entry_info(native);
    if (!info) return 0;
    constexpr uint32_t kSettable = kAttrReadOnly | kAttrHidden | kAttrSystem;
    return !((info->attributes ^ attributes) & kSettable) ||
           platform::set_attributes(native, attributes & kSettable);
}

int fs_attr_mod(const char16_t* path, uint32_t set, uint32_t clear) {
    uint32_t attributes;
    return fs_attr_get(path, &attributes) && fs_attr_set(path, (attributes | set) & ~clear);
}

int fs_is_exist(const char16_t* path) { return access(found(path).c_str(), F_OK) == 0; }

int fs_is_dir(const char16_t* path) { return is_folder(found(path)); }

int fs_is_dir_empty(const char16_t* path) {
    const auto names = platform::read_folder(found(path));
    return names ? std::ranges::all_of(*names, platform::is_beside) : !fs_is_dir(path);
}

int fs_mak_dir(const char16_t* path) {
    if (!path) return 0;
    if (!*path || fs_is_dir(path)) return 1;
    const std::u16string full = platform::full_path(path);
    if (full.size() <= 3 || !make_parent(full.c_str())) return 0;
    return platform::make_folder(found(path)) || fs_is_dir(path);
}

int fs_clr_dir(const char16_t* path) {
    const std::string native = found(path);
    return is_own_tree(native) && empty_tree(native);
}

int fs_del_dir(const char16_t* path) {
    const std::string native = found(path);
    return is_folder(native) && !is_drive(native) && remove_tree(native);
}

int fs_del_dir(const char16_t* path, int recurse, int level) {
    const std::string native = found(path);
    if (level <= 0 && is_drive(native)) return 0;
    if (level <= 0 && is_link(native)) return platform::remove_folder(native);
    return is_own_tree(native) && remove_levels(native, recurse, level);
}

int fs_del_file(const char16_t* path) { return platform::remove_file(found(path)); }

int fs_del_recording(const char16_t* path) {
    return path && platform::remove_open_file(platform::exact_path(path));
}

int fs_cpy_file(const char16_t* from, const char16_t* to) {
    const std::string source = found(from);
    return to && !is_folder(source) && make_parent(to) && platform::copy_file(source, found(to));
}

int fs_mov_file(const char16_t* from, const char16_t* to) {
    const std::string source = found(from);
    return to && !is_folder(source) && make_parent(to) &&
           platform::move_file(source, new_place(source, to));
}

int fs_ren_file(const char16_t* path, const char16_t* file_name) {
    char16_t renamed[kPathSize];
    if (!fs_path_full(renamed, path)) return 0;
    fs_chg_fn(renamed, file_name);
    return fs_mov_file(path, renamed);
}

int fs_mov_dir(const char16_t* from, const char16_t* to) {
    const std::string source = found(from);
    return to && is_folder(source) && make_parent(to) &&
           platform::move_folder(source, new_place(source, to));
}

int fs_replace_file(const char16_t* path, const void* data, size_t size) {
    return platform::replace_content(found(path), {static_cast<const char*>(data), size});
}

int fs_create_file(const char16_t* path, const void* data, size_t size) {
    return platform::create_content(found(path), {static_cast<const char*>(data), size});
}

Param fs_dll_load(const char16_t* path) {
    const std::string native = found(path);
    if (native.empty()) return 0;  // dlopen("") would give the program itself
    if (!is_whole_library(path)) return 0;
    return reinterpret_cast<Param>(dlopen(native.c_str(), RTLD_NOW | RTLD_LOCAL));
}

void* fs_dll_get_proc(Param library, const char* name) {
    return library ? dlsym(reinterpret_cast<void*>(library), name) : nullptr;
}

void fs_dll_free(Param library) {
    if (library) dlclose(reinterpret_cast<void*>(library));
}

}  // namespace zn
