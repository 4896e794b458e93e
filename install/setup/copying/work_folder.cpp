#include "install/setup/copying/work_folder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <filesystem>

#include "install/common/paths.h"
#include "platform/files/entries.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr char kPrefix[] = "_setup_";

std::string now() {
    const time_t seconds = time(nullptr);
    tm local;
    localtime_r(&seconds, &local);
    return platform::format("%04d%02d%02d%02d%02d%02d", 1900 + local.tm_year, 1 + local.tm_mon,
                            local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec);
}

// Whether a folder is a work folder. Checks the whole date in its name, because the base may be
// somebody's home, with folders of his own.
bool is_work_folder(const std::string& name) {
    constexpr size_t kDate = sizeof kPrefix - 1, kDigits = 14;
    return name.starts_with(kPrefix) &&
           name.find_first_not_of("0123456789", kDate) == kDate + kDigits;
}

// Locks a work folder. -1 when another installer has it, or when it cannot be opened.
int lock_folder(const std::string& path) {
    const int lock = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC | O_NOFOLLOW);
    if (lock < 0 || flock(lock, LOCK_EX | LOCK_NB) == 0) return lock;
    close(lock);
    return -1;
}

void remove_left_overs(const std::string& base) {
    for (const std::string& name : platform::names_in(base)) {
        const std::string path = base + '/' + name;
        const int lock = is_work_folder(name) ? lock_folder(path) : -1;
        if (lock < 0) continue;
        std::error_code ignored;
        std::filesystem::remove_all(path, ignored);
        close(lock);
    }
}

}  // namespace

WorkFolder::WorkFolder(const std::string& base) {
    const std::string folder = base + '\\' + kPrefix + now() + '_' + std::to_string(getpid());
    if (!MakeFolderTree(base)) return;
    remove_left_overs(NativePath(base));
    if (!MakeFolderTree(folder)) return;
    path_ = NativePath(folder);
    lock_ = lock_folder(path_);
    if (lock_ < 0) path_.clear();
}

WorkFolder::~WorkFolder() {
    if (lock_ < 0) return;
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
    close(lock_);
}

}  // namespace zn
