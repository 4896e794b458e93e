// Blocks of sound on their way between two threads.
#pragma once

#include <cstdint>
#include <mutex>
#include <span>
#include <vector>

namespace zn {

class AudioRing {
 public:
    AudioRing(size_t item_bytes, size_t items) : item_bytes_(item_bytes), items_(items) {
        storage_.resize(item_bytes * items);
    }

    // False when it is full.
    bool push(const void* item);
    // False when it is empty. Null drops the item.
    bool pop(void* item);

 private:
    const size_t item_bytes_, items_;
    std::mutex mutex_;  // guards the rest
    std::vector<uint8_t> storage_;
    size_t first_ = 0, count_ = 0;
};

}  // namespace zn
