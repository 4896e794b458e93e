#include "store/blockdb/files/storage_lock.h"

#include <errno.h>
#include <sys/stat.h>

#include "platform/files/paths.h"

namespace zn {

static constexpr char16_t kName[] = u"\\writer.lock";

static std::pair<uint64_t, uint64_t> place_of_lock(const std::u16string& storage) {
    struct stat found;
    if (stat(platform::exact_path(storage + kName).c_str(), &found) != 0) return {};
    return {found.st_dev, found.st_ino};
}

bool StorageLock::Take(const std::u16string& storage) {
    if (file_) return true;
    errno = 0;
    // Nothing is shared. The file stays when the lock is given back: who deletes it could take it
    // from under the next one.
    file_ = platform::File::open(
        storage + kName, platform::kFileRead | platform::kFileWrite | platform::kFileCreateAlways);
    taken_ = !file_ && errno == EBUSY;
    if (file_) place_ = place_of_lock(storage);
    return held();
}

bool StorageLock::IsCovered(const std::u16string& storage) const {
    const auto there = place_of_lock(storage);
    return held() && there != place_ && there != decltype(place_){};
}

}  // namespace zn
