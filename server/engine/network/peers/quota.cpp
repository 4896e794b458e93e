/*
 * Counts under a lock what each holder has, and takes it back in the deleter of the returned
 * pointer.
 */
#include "server/engine/network/peers/quota.h"

namespace zn {

Quota::Share Quota::Take(const std::u16string& holder, size_t amount) {
    {
        const std::lock_guard guard(lock_);
        if (held_[holder] + amount > most_) return nullptr;
        held_[holder] += amount;
    }
    // The share points to the quota without owning it: its deleter only subtracts the amount.
    return Share(this, [holder, amount](Quota* quota) {
        const std::lock_guard guard(quota->lock_);
        if ((quota->held_[holder] -= amount) == 0) quota->held_.erase(holder);
    });
}

}  // namespace zn
