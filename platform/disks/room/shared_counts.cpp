#include "platform/disks/room/shared_counts.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include "platform/files/entries.h"
#include "platform/files/root.h"

namespace platform {
namespace {

SharedCounts& mapped_counts() {
    // For a program that cannot share them, because the disk is full or cannot be written.
    static SharedCounts own;
    const std::string path = root_folder() + "/counts";
    const int fd = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (fd < 0) return own;
    give_to_owner(path);
    // The room is reserved, because a later write would otherwise crash on a full disk.
    const bool reserved = posix_fallocate(fd, 0, sizeof(SharedCounts)) == 0;
    void* shared =
        reserved ? mmap(nullptr, sizeof(SharedCounts), PROT_READ | PROT_WRITE, MAP_SHARED, fd, 0)
                 : MAP_FAILED;
    close(fd);
    if (shared == MAP_FAILED) return own;
    mlock(shared, sizeof(SharedCounts));  // so that nobody waits for the disk to read them
    return *static_cast<SharedCounts*>(shared);
}

}  // namespace

SharedCounts& shared_counts() {
    static SharedCounts& counts = mapped_counts();
    return counts;
}

}  // namespace platform
