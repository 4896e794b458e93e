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
};
static_assert(std::atomic<int64_t>::is_always_lock_free);

SharedCounts& shared_counts();

}  // namespace platform
