#include "store/blockdb/catalogue/find_storage.h"

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/disks/home.h"
#include "platform/files/path_parts.h"
#include "store/blockdb/catalogue/schema_file.h"

namespace zn {

// Whether this is the drive's own storage, and not a copy in some other folder.
static bool is_of_drive(const std::u16string& storage) {
    constexpr size_t kRoot = 3;  // "D:\\"
    return platform::folder_above(storage).size() == kRoot;
}

Found find_storage(const std::u16string& path, const ZNGUID& mark, StorageLock& lock) {
    if (!fs_is_dir(path.c_str())) {
        const bool has_disk = is_of_drive(path) && platform::is_home(path[0]);
        return has_disk ? Found::kNoStorage : Found::kNothing;
    }
    if (lock.IsOf(path)) return Found::kOurs;
    lock.Release();
    if (!lock.Take(path) && lock.taken()) return Found::kTaken;
    if (const auto found = read_mark(path)) {
        // An empty `mark` fits no storage: nothing was opened at this path yet, or an earlier
        // version has left no mark.
        return *found == mark && mark != ZNGUID{} ? Found::kOurs : Found::kAnother;
    }
    return lock.held() ? Found::kAnother : Found::kNothing;
}

bool place_answers(const std::u16string& storage) {
    return !is_of_drive(storage) || platform::drive_answers(storage[0]);
}

void remember_disk(const std::u16string& storage) {
    if (is_of_drive(storage)) platform::remember_home(storage[0]);
}

}  // namespace zn
