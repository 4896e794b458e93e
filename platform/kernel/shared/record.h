// What programs share of one object: a record of its state, then its name, and then, if the object
// is shared memory, the bytes of that memory.
#pragma once

#include <pthread.h>

#include <string_view>

#include "platform/kernel/futex.h"

namespace platform {

enum class ObjectKind : uint32_t { kMutex = 1, kSemaphore, kEvent, kMemory, kThread };

struct ObjectRecord {
    static constexpr uint64_t kMark = 0x31304A424F4E5A01;

    uint64_t mark;
    // Set once the name belongs to this object and to no other.
    std::atomic<uint32_t> entered;
    ObjectKind kind;
    uint32_t name_length;   // characters, right after this record
    uint32_t maximum;       // of a semaphore
    uint32_t manual_reset;  // of an event
    // A semaphore's count. For an event: kSignalled, and above it a count of pulses. A thread that
    // has ended is signalled like an event.
    FutexWord state;
    pthread_mutex_t mutex;
    // Set by the first lock after the mutex's owner died, and cleared when a wait returns
    // kAbandoned.
    std::atomic<uint32_t> abandoned;

    static constexpr uint32_t kSignalled = 1;
    static constexpr uint32_t kPulse = 2;

    std::u16string_view name() const {
        return {reinterpret_cast<const char16_t*>(this + 1), name_length};
    }

    void signal() {
        // Adds 0 instead of only reading. So when the signal is there already, the thread that
        // takes it also sees what the caller wrote before.
        if (!(state.fetch_add(0) & kSignalled))
            futex_change_and_wake(state, FUTEX_OP_OR, kSignalled);
    }

    // The word by which the mutex is locked: its owner's thread number, FUTEX_WAITERS when the
    // owner must wake somebody, and FUTEX_OWNER_DIED, which the kernel sets.
    FutexWord& lock_word() {
        static_assert(sizeof(FutexWord) == sizeof mutex.__data.__lock);
        return reinterpret_cast<FutexWord&>(mutex.__data.__lock);
    }

    bool unlock() {
        const bool awaited = lock_word() & FUTEX_WAITERS;
        if (pthread_mutex_unlock(&mutex) != 0) return false;
        // pthread_mutex_unlock wakes one sleeper, who may wait for several objects and take
        // another. So this wakes the rest, too.
        if (awaited) futex_wake_all(lock_word());
        return true;
    }
};

}  // namespace platform
