#include "audio/device/audio_ring.h"

#include <cstring>

namespace zn {

bool AudioRing::push(const void* item) {
    const std::lock_guard guard(mutex_);
    if (count_ == items_) return false;
    memcpy(&storage_[(first_ + count_++) % items_ * item_bytes_], item, item_bytes_);
    return true;
}

bool AudioRing::pop(void* item) {
    const std::lock_guard guard(mutex_);
    if (count_ == 0) return false;
    if (item) memcpy(item, &storage_[first_ * item_bytes_], item_bytes_);
    first_ = (first_ + 1) % items_;
    --count_;
    return true;
}

}  // namespace zn
