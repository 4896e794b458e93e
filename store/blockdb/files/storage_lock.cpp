#include "store/blockdb/files/storage_lock.h"

#include <errno.h>

namespace zn {

bool StorageLock::Take(const std::u16string& storage) {
    if (file_) return true;
    errno = 0;
    // Nothing is shared. The file stays when the lock is given back: who deletes it could take it
    // from under the next one.
    file_ = platform::File::open(storage + u"\\writer.lock", platform::kFileRead |
                                                                 platform::kFileWrite |
                                                                 platform::kFileCreateAlways);
    taken_ = !file_ && errno == EBUSY;
    if (file_) place_ = place_of_folder(storage);
    return held();
}

}  // namespace zn
