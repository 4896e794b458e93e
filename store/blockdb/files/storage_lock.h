// Makes sure that a storage has one writer. Only the holder of this lock may change its folder.
// So when two recorders know of the same folder, the second one touches nothing there. Readers need
// no lock.
//
// It is the lock of an open file: it works across containers and on network folders, and ends with
// the process, even when that crashes. While it is held, the suite neither moves nor deletes the
// folder.
#pragma once

#include <memory>
#include <string>

#include "platform/files/file.h"
#include "store/blockdb/files/paths.h"

namespace zn {

class StorageLock {
 public:
    StorageLock() = default;
    explicit StorageLock(const std::u16string& storage) { Take(storage); }

    // Never waits for another holder. Also true when this object holds the lock already.
    bool Take(const std::u16string& storage);
    void Release() { file_.reset(); }
    bool held() const { return file_ != nullptr; }
    // Whether this lock is held, and belongs to the folder that lies at this path now.
    bool IsOf(const std::u16string& storage) const {
        return held() && place_of_folder(storage) == place_;
    }
    // The folder that was locked last, even if another disk lies at its path by now. 0 before the
    // first lock.
    FolderPlace place() const { return place_; }
    // Whether another program held the lock at the last try. When Take() fails and this is false,
    // the folder is gone or cannot be written.
    bool taken() const { return taken_; }

 private:
    std::unique_ptr<platform::File> file_;
    FolderPlace place_ = 0;
    bool taken_ = false;
};

}  // namespace zn
