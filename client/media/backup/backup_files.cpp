#include "client/media/backup/backup_files.h"

#include <filesystem>

#include "client/media/backup/package/package_head.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/program/module_path.h"
#include "platform/disks/room/kept_room.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"

namespace zn {

std::optional<uint64_t> free_space(const std::u16string& folder) {
    return platform::room_for_copies(platform::find_path(folder));
}

uint64_t size_of_folder(const std::u16string& folder) {
    namespace fs = std::filesystem;
    uint64_t size = 0;
    std::error_code error;
    for (fs::recursive_directory_iterator entry(platform::find_path(folder), error), end;
         !error && entry != end; entry.increment(error)) {
        std::error_code unknown;
        const uint64_t length = entry->is_regular_file(unknown) ? entry->file_size(unknown) : 0;
        if (!unknown) size += length;
    }
    return size;
}

uint64_t size_of_copy(const BakKind& kind, uint64_t recordings) {
    return recordings + (kind.has_viewer ? package_head_size() : 0);
}

bool flush_file(const std::u16string& path) {
    FileIO file;
    return file.Open(path.c_str(), kFileWrite | kFileShareRead) && file.Flush();
}

// Looks in the built folder, too, because the program folder may have links to the built programs,
// but no libraries.
std::u16string find_suite_file(const std::u16string& name) {
    ZnStringW programs;
    GetModuleDir(programs);
    for (const std::u16string& folder :
         {programs.str(), platform::suite_path(platform::built_folder())}) {
        const std::u16string path = folder + u'\\' + name;
        if (fs_is_exist(path.c_str())) return path;
    }
    return u"";
}

}  // namespace zn
