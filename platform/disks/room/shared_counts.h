// A few numbers that all programs of the PC share, in a small mapped file of the root.
#pragma once

#include <atomic>
#include <cstdint>

namespace platform {

struct SharedCounts {
    // Bytes added to each drive, less those removed, since the file was made. Only differences are
    // used, so it is right from whatever value it starts.
    std::atomic<int64_t> changed_bytes[26];
    // Counts the changes that programs made to the drive table.
    std::atomic<uint32_t> table_edits;
    // How much lay on each limited drive when nothing had changed yet, from the program that knows
    // it best.
    struct Length {
        std::atomic<uint64_t> disk;  // which disk that was; 0 for none
        std::atomic<int64_t> base;
        std::atomic<int32_t> keeper;  // the program
    } lengths[26];
    // What others leave free on each drive's disk.
    std::atomic<uint64_t> kept_free[26];
    // Where each drive was last recorded to, as marks; 0 when that isn't known.
    struct Home {
        std::atomic<uint64_t> folder, mount_point;
    } homes[26];
};
static_assert(std::atomic<int64_t>::is_always_lock_free);

SharedCounts& shared_counts();

}  // namespace platform
