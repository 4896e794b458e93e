// A lock for objects that several threads share.
#pragma once

#include <memory>
#include <mutex>

namespace zn {

// A recursive lock: the thread that holds it may lock it again, and unlocks it as often. Works with
// std::lock_guard, too.
class Cs {
 public:
    void Lock() { mutex_.lock(); }
    void Unlock() { mutex_.unlock(); }

    void lock() { Lock(); }
    void unlock() { Unlock(); }

 private:
    std::recursive_mutex mutex_;
};

using CsGuard = std::lock_guard<Cs>;

// For a lock in a block of memory that its owner sets up by hand.
inline void cs_init(Cs* lock) { std::construct_at(lock); }
inline void cs_destroy(Cs* lock) { std::destroy_at(lock); }
inline void cs_lock(Cs* lock) { lock->Lock(); }
inline void cs_unlock(Cs* lock) { lock->Unlock(); }

}  // namespace zn
