// What all media processes do with the blocks of a source: borrow them, read their features, and
// count them.
#pragma once

#include <chrono>
#include <optional>

#include "media/core/model/media.h"

namespace zn {

// One of the blocks that a source has ready. It goes back at the end of the scope.
class BorrowedBlock {
 public:
    BorrowedBlock(MdSrc& source, int index);
    ~BorrowedBlock();
    BorrowedBlock(const BorrowedBlock&) = delete;
    BorrowedBlock& operator=(const BorrowedBlock&) = delete;

    explicit operator bool() const { return header_ && camera_ >= 0; }
    int32_t camera() const { return camera_; }
    const STREAMHDR& header() const { return *header_; }
    const uint8_t* data() const { return reinterpret_cast<const uint8_t*>(header_ + 1); }
    // Compares a copy of the codec, because the header may lie at an odd address.
    bool is_coded() const { return ZNGUID(header_->codec) != ZNGUID{}; }
    bool holds_whole_raw_picture() const;

    bool tells_video_loss() const;
    std::optional<int64_t> next_time() const;
    // For the block that ends a backup. The recorder may no longer have all recordings of these
    // kinds (RecordKind bits). Returns the time from which on the copy has them all; 0 when it
    // lacks none.
    int64_t lost_until(uint32_t kinds) const;

 private:
    template <class Value, class Take>
    void for_features(sfit type, Take take) const;
    template <class Value>
    std::optional<Value> last_feature(sfit type) const;

    MdSrc& source_;
    const int index_;
    bool borrowed_;
    int32_t camera_ = -1;
    STREAMHDR* header_ = nullptr;
};

// Blocks a second. One thread counts, any may ask.
class BlockRate {
 public:
    void count();
    uint32_t per_second() const { return rate_; }

 private:
    std::chrono::steady_clock::time_point since_ = std::chrono::steady_clock::now();
    uint32_t blocks_ = 0;
    std::atomic<uint32_t> rate_ = 0;
};

}  // namespace zn
