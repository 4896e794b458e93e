// Sleeping until a word of memory changes, and waking the sleepers. The words may lie in memory
// that programs share.
#pragma once

#include <limits.h>
#include <linux/futex.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdint>
#include <optional>
#include <span>

namespace platform {

using FutexWord = std::atomic<uint32_t>;

// Until when a sleeper waits; empty when it waits without limit.
using Deadline = std::optional<std::chrono::steady_clock::time_point>;

inline timespec to_timespec(std::chrono::steady_clock::time_point time) {
    const auto since = time.time_since_epoch();
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(since);
    const auto rest = std::chrono::duration_cast<std::chrono::nanoseconds>(since - seconds);
    return {static_cast<time_t>(seconds.count()), static_cast<long>(rest.count())};
}

// Sleeps until somebody wakes the word's sleepers. Returns at once when the word's value is not
// `value`, and may return early.
inline void futex_wait(const FutexWord& word, uint32_t value, const Deadline& deadline) {
    timespec end;
    if (deadline) end = to_timespec(*deadline);
    syscall(SYS_futex, &word, FUTEX_WAIT_BITSET, value, deadline ? &end : nullptr, nullptr,
            FUTEX_BITSET_MATCH_ANY);
}

inline futex_waitv futex_to_watch(const FutexWord& word, uint32_t value) {
    return {value, reinterpret_cast<uintptr_t>(&word), FUTEX_32, 0};
}

// Like futex_wait, but sleeps on up to 128 words at once. A wake on any of them ends the sleep.
inline void futex_wait_any(std::span<const futex_waitv> words, const Deadline& deadline) {
    if (words.size() == 1) {  // the call for one word costs less
        const auto* word = reinterpret_cast<const FutexWord*>(words[0].uaddr);
        return futex_wait(*word, words[0].val, deadline);
    }
    timespec end;
    if (deadline) end = to_timespec(*deadline);
    syscall(SYS_futex_waitv, words.data(), words.size(), 0, deadline ? &end : nullptr,
            CLOCK_MONOTONIC);
}

inline void futex_wake_all(const FutexWord& word) {
    syscall(SYS_futex, &word, FUTEX_WAKE, INT_MAX);
}

// Changes the word and wakes all its sleepers in one step, so that a program that is killed has
// done both or nothing. `change` is FUTEX_OP_OR or FUTEX_OP_ADD. Returns how many were woken.
inline int futex_change_and_wake(FutexWord& word, int change, uint32_t operand) {
    const uint32_t operation = FUTEX_OP(change, operand, FUTEX_OP_CMP_LT, 0);
    return syscall(SYS_futex, &word, FUTEX_WAKE_OP, INT_MAX, 0, &word, operation);
}

}  // namespace platform
