// Mutexes, semaphores, events and shared memory that programs of one PC share by number or name.
//
// Creating an object that exists opens it, and the first creator's parameters hold. An object lives
// as long as a live process holds it.
#pragma once

#include "common/types.h"

namespace zn {

// Recursive, owned by a thread.
Handle mtx_create(int number);
Handle mtx_create(const char16_t* name);
Handle mtx_open(const char16_t* name);  // 0 when there is none
// Returns 1 when locked, and 0 when there is no such mutex. Also returns 0, but has locked the
// mutex, when its last owner died while holding it.
int mtx_lock(Handle mutex);
void mtx_unlock(Handle mutex);
void mtx_destroy(Handle mutex);

class Mtx {
 public:
    Mtx() = default;
    explicit Mtx(int number) : handle_(mtx_create(number)) {}
    ~Mtx() {
        if (handle_) mtx_destroy(handle_);
    }
    Mtx(const Mtx&) = delete;
    Mtx& operator=(const Mtx&) = delete;

    // ---- Only for programs outside the suite
    void Lock() { mtx_lock(handle_); }
    void Unlock() { mtx_unlock(handle_); }

 private:
    Handle handle_ = 0;
};

// An event made by evt_create resets itself when it lets one waiter go.
Handle evt_create(int number);
Handle evt_create(const char16_t* name);
Handle evt_create_manual(int number, int manual_reset, int signalled);
Handle evt_create_manual(const char16_t* name, int manual_reset, int signalled);
Handle evt_open(const char16_t* name);
void evt_wait(Handle event);
// Returns 0 when the time ran out, otherwise 1. Uses only the low 32 bits of `ms`: -1 waits without
// limit.
int evt_timewait(Handle event, int64_t ms);
// Returns i + 1 for object i (1 with `wait_for_all`), 0 when the time ran out, 10000 + i
// for a mutex whose owner died, -1 for a failed wait. At most 64 objects.
int evt_multi_timewait(const Handle* objects, int count, int wait_for_all, int64_t ms);
void evt_signal(Handle event);
void evt_no_signal(Handle event);
void evt_destroy(Handle event);

// Memory of an existing name keeps the size that its creator gave.
Handle shm_alloc(const char16_t* name, uint32_t size);
Handle shm_alloc(int number, uint32_t size);
Handle shm_alloc_exist(const char16_t* name);
Handle shm_alloc_exist(int number);
void* shm_attach(Handle memory);  // null on failure
// The size of the memory in bytes, for readers that check what another process wrote.
uint32_t shm_size(Handle memory);
void shm_detach(void* view);
void shm_free(Handle memory);

// Marks by which programs show that they run. A mark ends with its process.
int IsRegSingleInst(const char16_t* name);
int RegSingleInst(const char16_t* name);

// ---- Only for programs outside the suite
Handle sph_create(int number, int initial, int maximum);
Handle sph_create(const char16_t* name, int initial, int maximum);
Handle sph_open(const char16_t* name);
int sph_lock(Handle semaphore);
int sph_unlock(Handle semaphore, int count, int* previous);
void sph_destroy(Handle semaphore);
void evt_pulse_signal(Handle event);
int DeregSingleInst(const char16_t* name);

}  // namespace zn
