#include "store/blockdb/files/paths.h"

#include <errno.h>
#include <strings.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/files/entries.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "platform/text/format.h"
#include "store/blockdb/files/storage_lock.h"
#include "store/blockdb/files/table/record_walk.h"

namespace zn {

std::u16string channel_folder(const std::u16string& storage, uint32_t channel) {
    return platform::format(u"%s\\%02d", storage, channel + 1);
}

std::u16string table_file_name(TableKey key, uint32_t file_id) {
    return platform::format(u"%02x%02x%04x", key.table, key.channel, file_id);
}

std::optional<std::pair<TableKey, uint32_t>> read_table_file_name(std::string_view name,
                                                                  std::string_view extension) {
    const auto hexadecimal = [&](size_t from, size_t to, uint32_t* number) {
        const auto [end, error] = std::from_chars(&name[from], &name[to], *number, 16);
        return error == std::errc() && end == &name[to];
    };
    constexpr size_t kNumber = 4, kDigits = 4;  // the file's number: its place and least width
    const size_t dot = name.size() - std::min(name.size(), extension.size());
    TableKey key;
    uint32_t file_id;
    if (dot < kNumber + kDigits || (dot > kNumber + kDigits && name[kNumber] == '0') ||
        !hexadecimal(0, 2, &key.table) || !hexadecimal(2, kNumber, &key.channel) ||
        !hexadecimal(kNumber, dot, &file_id) ||
        strncasecmp(&name[dot], extension.data(), extension.size()) != 0) {
        return {};
    }
    return {{key, file_id}};
}

std::u16string table_path(const std::u16string& storage, TableKey key, uint32_t file_id) {
    return channel_folder(storage, key.channel) + u"\\" + table_file_name(key, file_id);
}

bool make_channel_folder(const std::u16string& storage, uint32_t channel) {
    return fs_is_dir(storage.c_str()) && fs_mak_dir(channel_folder(storage, channel).c_str());
}

FolderPlace place_of_folder(const std::u16string& folder) {
    struct stat found;
    if (stat(platform::find_path(folder).c_str(), &found) != 0) return 0;
    constexpr uint64_t kSpread = 0x9E3779B97F4A7C15;
    return (found.st_dev * kSpread ^ found.st_ino) * kSpread | 1;
}

static bool is_full(char16_t drive) {
    const auto space = platform::drive_space(drive);
    return space && space->free < kLeastRoom;
}

bool takes_files(const std::u16string& folder) {
    const std::u16string path = folder + u"\\drive.try";
    FileIO file;
    if (!fs_is_dir(folder.c_str()) ||
        !file.Open(path.c_str(), kFileWrite | kFileCreateAlways | kShareAll)) {
        return false;
    }
    const bool works =
        (file.WriteAt(0, "try", 3) == 3 && file.Flush()) || (errno == ENOSPC && is_full(folder[0]));
    file.Close();
    return fs_del_file(path.c_str()) && works;
}

bool is_of_another_user(const std::u16string& storage) {
    const std::string folder = platform::find_path(storage);
    const auto is_closed = [](const std::string& path) {
        return access(path.c_str(), R_OK | W_OK) != 0 && errno == EACCES;
    };
    return is_closed(folder) ||
           std::ranges::any_of(platform::names_in(folder), [&](const std::string& name) {
               return is_closed(folder + '/' + name);
           });
}

std::u16string merged_mark(const std::u16string& storage) { return storage + u"\\merged"; }

std::u16string storage_path(char16_t drive) {
    return platform::format(u"%c:\\%s", drive, kStorageFolder);
}
std::u16string released_path(char16_t drive) { return storage_path(drive) + u"_Release"; }
std::u16string freed_path(char16_t drive) { return storage_path(drive) + u"_Free"; }

bool rename_storage(const std::u16string& from, const std::u16string& to) {
    return platform::rename_to_new(platform::find_path(from), platform::native_path(to));
}

bool move_aside(const std::u16string& folder) {
    const StorageLock lock(folder);
    if (!lock.held()) return false;
    const std::u16string freed = freed_path(folder[0]);
    std::u16string target = freed;
    for (int n = 1; fs_is_exist(target.c_str()); n++) {
        target = platform::format(u"%s(%d)", freed, n);
    }
    return rename_storage(folder, target);
}

}  // namespace zn
