#include "store/blockdb/files/storage_lock.h"

#include <errno.h>

namespace zn {

bool StorageLock::Take(const std::u16string& storage) {
    if (file_) return true;
    errno = 0;
    // Locks the storage by opening this file without sharing it. The file stays when the lock is
    // released: deleting it could take the lock from the next recorder.
    file_ = platform::File::open(storage + u"\\writer.lock", platform::kFileRead |
                                                                 platform::kFileWrite |
                                                                 platform::kFileCreateAlways);
    taken_ = !file_ && errno == EBUSY;
    if (file_) place_ = place_of_folder(storage);
    return held();
}

}  // namespace zn
