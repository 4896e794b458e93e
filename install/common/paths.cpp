#include "install/common/paths.h"

#include <sys/stat.h>

#include <filesystem>

#include "platform/files/entries.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

std::string before(std::string_view path, size_t backslash) {
    return std::string(path.substr(0, backslash == path.npos ? 0 : backslash));
}

// 0 when there is nothing of that name.
mode_t kind_of(const std::string& path) {
    struct stat info;
    const bool found = !path.ends_with('\\') && stat(NativePath(path).c_str(), &info) == 0;
    return found ? info.st_mode & S_IFMT : 0;
}

}  // namespace

std::string FolderOf(std::string_view path) { return before(path, path.rfind('\\')); }
std::string DriveOf(std::string_view path) { return before(path, path.find('\\')); }

std::string NativePath(std::string_view path) {
    return platform::find_path(platform::to_utf16(path));
}

std::string OwnFolder() {
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    return platform::to_utf8(platform::suite_path(program.parent_path().string()));
}

bool FindFile(const std::string& path) {
    const mode_t kind = kind_of(path);
    return kind && kind != S_IFDIR;
}

bool FindFolder(const std::string& path) { return kind_of(path) == S_IFDIR; }

int MakeFolderTree(const std::string& path, std::vector<std::string>* made) {
    for (size_t end = path.find('\\'); end != path.npos;) {
        end = path.find('\\', end + 1);
        const std::string folder = path.substr(0, end);
        const bool missing = !FindFolder(folder);
        if (missing && mkdir(NativePath(folder).c_str(), 0700) == 0 && made)
            made->push_back(folder);
    }
    return FindFolder(path);
}

}  // namespace zn
