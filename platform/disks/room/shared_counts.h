// A few numbers that all programs of the PC share. They lie in a file in the root folder, which
// each program maps into its memory.
#pragma once

#include <atomic>
#include <cstdint>

namespace platform {

struct SharedCounts {
    int64_t unused[26];  // earlier versions have something there
    // Counts the changes that programs made to the drive table.
    std::atomic<uint32_t> table_edits;
    // How much lay on each limited drive when somebody last looked.
    struct Length {
        std::atomic<uint64_t> disk;  // which disk that was; 0 for none
        std::atomic<int64_t> bytes;
        // When the program that records to the drive last called tell_length(). For ten minutes
        // from then on, other programs use `bytes` and don't count the files themselves. 0 when
        // `bytes` comes from a program that doesn't record there.
        std::atomic<int64_t> told;
    } lengths[26];
    // How much must stay free for recordings on each drive's disk (see keep_free()).
    std::atomic<uint64_t> kept_free[26];
    // For each drive that has taken recordings, hashes of its folder and mount point at that time
    // (see home.h). For other drives 0.
    struct Home {
        std::atomic<uint64_t> folder, mount_point;
    } homes[26];
};
static_assert(std::atomic<int64_t>::is_always_lock_free);

SharedCounts& shared_counts();

}  // namespace platform
