// Mutexes, semaphores, events, memory and threads, and the wait for any or all of them. Programs of
// one PC share them by name; an object lives exactly as long as any program holds it.
//
// Creating an object whose name exists opens it, and its first creator's parameters hold. An empty
// name makes an object that only this program knows. A handle of 0 means that there is no such
// object, that it is of another kind, that a parameter is invalid, or that there was no room.
#pragma once

#include <atomic>
#include <cstdint>
#include <span>
#include <string_view>

namespace platform {

// A small number, not used again soon after it was closed. Valid in this program only.
using ObjectHandle = int32_t;

constexpr size_t kLongestObjectName = 2048;

// A mutex is recursive and owned by a thread. When its owner ends or dies without unlocking it, the
// next owner is told (kAbandoned).
ObjectHandle create_mutex(std::u16string_view name = {});
ObjectHandle open_mutex(std::u16string_view name);
// False when the calling thread does not own it.
bool unlock_mutex(ObjectHandle mutex);

ObjectHandle create_semaphore(std::u16string_view name, int32_t initial, int32_t maximum);
ObjectHandle open_semaphore(std::u16string_view name);
// False, and nothing changed, when the count would pass the maximum.
bool release_semaphore(ObjectHandle semaphore, int32_t count, int32_t* previous = nullptr);

// With manual reset an event stays signalled until it is reset, otherwise until it has let one
// waiter go.
ObjectHandle create_event(std::u16string_view name, bool manual_reset, bool signalled);
ObjectHandle open_event(std::u16string_view name);
bool set_event(ObjectHandle event);
bool reset_event(ObjectHandle event);
// Lets all go who wait now, and nobody who comes later. Without manual reset it lets at most one
// go, which can be a thread that came just after the pulse.
bool pulse_event(ObjectHandle event);

// Shared memory is zeroed, and reserved when it is made, so that writing to it never fails. It
// needs a name.
ObjectHandle create_memory(std::u16string_view name, uint32_t size);
ObjectHandle open_memory(std::u16string_view name);
uint32_t memory_size(ObjectHandle memory);
// A view keeps the memory alive after its handle is closed. Null on failure.
void* map_memory(ObjectHandle memory);
void unmap_memory(void* view);

// The thread starts at once. Waiting for it means waiting for its end. Closing the handle of a
// thread that has ended waits until the thread has cleaned up after itself; a thread that still
// runs goes on.
ObjectHandle start_thread(uint32_t (*procedure)(void* argument), void* argument);
// `nice` goes from 19, which gives way to all others, to -20. Lowering it needs special rights. A
// new thread gets 0, or its maker's value if that is above 0 and the program lacks these rights.
bool set_thread_nice(ObjectHandle thread, int nice);

// False when there is no such handle.
bool close_object(ObjectHandle object);

// A word that a wait watches in addition to its objects: the wait ends when it no longer has this
// value. A thread that changes the word must wake the sleepers with futex_wake_all. The word may
// lie in shared memory.
struct WatchedWord {
    const std::atomic<uint32_t>* word;
    uint32_t value;
};

struct WaitResult {
    enum Outcome {
        kSignalled,
        kAbandoned,  // a mutex whose last owner died; the caller owns it now
        kTimeout,
        kWordChanged,
        // An invalid handle, the handle of shared memory, over 64 objects, neither an object nor a
        // word to wait for, or with `all` the same object twice.
        kFailed,
    };
    Outcome outcome;
    int index = 0;  // of the object
};

constexpr uint32_t kForever = 0xFFFFFFFF;
constexpr size_t kMostObjects = 64;

// Waits for any of the objects (the first in the list wins) or for all of them, which are then
// taken together. A wait without objects is for the word alone.
WaitResult wait_for_objects(std::span<const ObjectHandle> objects, bool all, uint32_t milliseconds,
                            const WatchedWord* watched = nullptr);

}  // namespace platform
