// A storage has one writer. Whoever changes anything in its folder holds its lock, so that of two
// recorders that know of one folder, the second touches nothing there. Readers need none.
//
// The lock is that of an open file, which containers and network folders respect, and it goes with
// the process, whatever ends that. While it is held, nobody moves or deletes the folder.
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

    // Never waits for whoever has it. True also when it is held already.
    bool Take(const std::u16string& storage);
    void Release() { file_.reset(); }
    bool held() const { return file_ != nullptr; }
    // Whether it is held, and that of the folder that lies there now.
    bool IsOf(const std::u16string& storage) const {
        return held() && place_of_folder(storage) == place_;
    }
    // Of the folder that was locked last: another disk may lie there since. 0 before.
    FolderPlace place() const { return place_; }
    // Another program had it at the last try. Without this and the lock, the folder is gone or
    // cannot be written.
    bool taken() const { return taken_; }

 private:
    std::unique_ptr<platform::File> file_;
    FolderPlace place_ = 0;
    bool taken_ = false;
};

}  // namespace zn
