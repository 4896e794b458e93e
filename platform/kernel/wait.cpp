// The wait for objects: take what they have to give, or sleep until they may have some.
#include <errno.h>

#include <algorithm>
#include <array>

#include "platform/kernel/handles.h"
#include "platform/kernel/objects.h"

namespace platform {
namespace {

using std::chrono::steady_clock;

struct Waited {
    ObjectRecord* record;
    int segment;     // in which the record lies
    int index;       // in the caller's list
    uint32_t quiet;  // the object's state when it has nothing to give

    Waited() = default;
    Waited(const HeldObject& object, int place)
        : record(object->record), segment(object->segment.id()), index(place) {
        look_again();
    }

    // Sets `quiet`. For a manual-reset event, this is its count of pulses so far, so that an
    // earlier pulse doesn't end the wait.
    void look_again() {
        quiet = record->manual_reset ? record->state & ~ObjectRecord::kSignalled : 0;
    }
};

bool lock(ObjectRecord& record) {
    const int error = pthread_mutex_trylock(&record.mutex);
    if (error == EOWNERDEAD) {
        record.abandoned = 1;
        pthread_mutex_consistent(&record.mutex);
    }
    return error == 0 || error == EOWNERDEAD;
}

// Takes what the object has to give, if anything.
bool take(const Waited& waited) {
    ObjectRecord& record = *waited.record;
    if (record.kind == ObjectKind::kMutex) return lock(record);
    uint32_t state = record.state;
    if (record.manual_reset) return state != waited.quiet;
    // Takes one from a semaphore's count, or an event's signal.
    while (state != 0) {
        if (record.state.compare_exchange_weak(state, state - 1)) return true;
    }
    return false;
}

// Undoes take.
void give_back(ObjectRecord& record) {
    if (record.kind == ObjectKind::kMutex) {
        record.unlock();
    } else if (record.kind == ObjectKind::kSemaphore) {
        futex_change_and_wake(record.state, FUTEX_OP_ADD, 1);
    } else if (!record.manual_reset) {
        record.signal();
    }
}

bool may_take(const Waited& waited) {
    ObjectRecord& record = *waited.record;
    if (record.kind != ObjectKind::kMutex) return record.state != waited.quiet;
    const pid_t owner = record.lock_word() & FUTEX_TID_MASK;
    return owner == 0 || owner == gettid();
}

// Marks the lock so that its owner wakes us. Returns the lock's value with the mark, or nothing
// when the lock has no owner.
std::optional<uint32_t> ask_to_be_woken(FutexWord& lock) {
    uint32_t value = lock;
    do {
        if ((value & FUTEX_TID_MASK) == 0) return {};
    } while (!(value & FUTEX_WAITERS) && !lock.compare_exchange_weak(value, value | FUTEX_WAITERS));
    return value | FUTEX_WAITERS;
}

// When the owner of a mutex dies, the kernel wakes one sleeper, which then wakes the others. If
// that sleeper is killed or stopped at that very moment, the others check the mutex
// after this time.
constexpr std::chrono::seconds kOwnerDiedUnheard{1};

// Sleeps until one of the objects may have something to give, or the word has changed. May return
// early.
void sleep_on(std::span<const Waited> objects, const WatchedWord* watched, Deadline deadline) {
    std::array<futex_waitv, kMostObjects + 1> words;
    unsigned count = 0;
    bool has_mutex = false;
    for (const Waited& waited : objects) {
        if (waited.record->kind != ObjectKind::kMutex) {
            words[count++] = futex_to_watch(waited.record->state, waited.quiet);
            continue;
        }
        has_mutex = true;
        FutexWord& lock = waited.record->lock_word();
        const std::optional<uint32_t> locked = ask_to_be_woken(lock);
        if (!locked) return;
        words[count++] = futex_to_watch(lock, *locked);
    }
    if (watched) words[count++] = futex_to_watch(*watched->word, watched->value);

    if (has_mutex) {
        const auto latest = steady_clock::now() + kOwnerDiedUnheard;
        deadline = deadline ? std::min(*deadline, latest) : latest;
    }
    futex_wait_any({words.data(), count}, deadline);
    if (!has_mutex) return;
    // A mutex that was unlocked, or whose owner died, has perhaps woken only this thread. But this
    // thread may leave with another object, or at the deadline, so it wakes the others that wait
    // for the mutex.
    for (const Waited& waited : objects) {
        if (waited.record->kind != ObjectKind::kMutex) continue;
        const uint32_t value = waited.record->lock_word();
        if (!(value & FUTEX_WAITERS) || !(value & FUTEX_TID_MASK)) {
            futex_wake_all(waited.record->lock_word());
        }
    }
}

// Sorts the objects in the order in which every program takes them. Otherwise two threads that wait
// for the same objects could go on snatching them from each other. False when an object is there
// twice.
bool put_in_common_order(std::span<Waited> objects) {
    const auto key = [](const Waited& waited) { return std::pair(waited.segment, waited.record); };
    std::ranges::sort(objects, {}, key);
    return std::ranges::adjacent_find(objects, {}, key) == objects.end();
}

// Takes all or none.
bool take_all(std::span<const Waited> objects) {
    for (size_t i = 0; i < objects.size(); ++i) {
        if (take(objects[i])) continue;
        while (i > 0) give_back(*objects[--i].record);
        return false;
    }
    return true;
}

WaitResult taken(std::span<const Waited> objects) {
    WaitResult result{WaitResult::kSignalled, objects.size() == 1 ? objects[0].index : 0};
    for (const Waited& waited : objects) {
        if (waited.record->kind != ObjectKind::kMutex || !waited.record->abandoned) continue;
        waited.record->abandoned = 0;
        if (result.outcome == WaitResult::kAbandoned && result.index < waited.index) continue;
        result = {WaitResult::kAbandoned, waited.index};
    }
    return result;
}

// Why to stop waiting although there was nothing to take.
std::optional<WaitResult> reason_to_stop(const WatchedWord* watched, const Deadline& deadline) {
    if (watched && *watched->word != watched->value) return WaitResult{WaitResult::kWordChanged};
    if (deadline && steady_clock::now() >= *deadline) return WaitResult{WaitResult::kTimeout};
    return {};
}

WaitResult wait_for_any(std::span<const Waited> objects, const WatchedWord* watched,
                        const Deadline& deadline) {
    for (;;) {
        for (const Waited& waited : objects) {
            if (take(waited)) return taken({&waited, 1});
        }
        if (const auto stop = reason_to_stop(watched, deadline)) return *stop;
        sleep_on(objects, watched, deadline);
    }
}

WaitResult wait_for_all(std::span<Waited> objects, const WatchedWord* watched,
                        const Deadline& deadline) {
    for (;;) {
        for (Waited& waited : objects) waited.look_again();
        const auto missing = std::find_if_not(objects.begin(), objects.end(), may_take);
        if (missing == objects.end() && take_all(objects)) return taken(objects);
        if (const auto stop = reason_to_stop(watched, deadline)) return *stop;
        if (missing != objects.end()) sleep_on({&*missing, 1}, watched, deadline);
    }
}

}  // namespace

WaitResult wait_for_objects(std::span<const ObjectHandle> handles, bool all, uint32_t milliseconds,
                            const WatchedWord* watched) {
    Deadline deadline;
    if (milliseconds != kForever) {
        deadline = steady_clock::now() + std::chrono::milliseconds(milliseconds);
    }
    if (handles.size() > kMostObjects || (handles.empty() && !watched))
        return {WaitResult::kFailed};

    std::array<std::optional<HeldObject>, kMostObjects> held;
    std::array<Waited, kMostObjects> list;
    for (size_t i = 0; i < handles.size(); ++i) {
        held[i].emplace(handles[i]);
        if (!*held[i] || (*held[i])->record->kind == ObjectKind::kMemory) {
            return {WaitResult::kFailed};
        }
        list[i] = Waited(*held[i], i);
    }
    const std::span<Waited> objects(list.data(), handles.size());
    if (!all || objects.size() < 2) return wait_for_any(objects, watched, deadline);
    if (!put_in_common_order(objects)) return {WaitResult::kFailed};
    return wait_for_all(objects, watched, deadline);
}

}  // namespace platform
