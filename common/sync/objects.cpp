#include "common/sync/objects.h"

#include <map>
#include <mutex>
#include <string>

#include "platform/kernel/objects.h"
#include "platform/text/format.h"

namespace zn {
namespace {

using platform::format;
using platform::WaitResult;

// Programs of all versions find each other's objects by these names.
std::u16string mutex_name(int number) { return format(u"zn_mtx-%d", number); }
std::u16string mutex_name(const char16_t* name) { return format(u"zn_mtx(%s)", name); }
std::u16string semaphore_name(int number) { return format(u"zn_sph-%d", number); }
std::u16string semaphore_name(const char16_t* name) { return format(u"zn_sph(%s)", name); }
std::u16string event_name(int number) { return format(u"zn_evt-%d", number); }
std::u16string event_name(const char16_t* name) { return format(u"zn_evt(%s)", name); }
std::u16string memory_name(int number) { return format(u"zn_shm%d", number); }

WaitResult::Outcome wait(Handle object, uint32_t ms) {
    return platform::wait_for_objects({&object, 1}, false, ms).outcome;
}

// The mutexes by which this program shows that it runs (see RegSingleInst), by their names.
struct Marks {
    std::mutex lock;
    std::map<std::u16string, Handle> set;
};

Marks& marks() {
    // Never destroyed: threads may still use it while the program ends.
    static Marks& all = *new Marks;
    return all;
}

}  // namespace

Handle mtx_create(int number) { return platform::create_mutex(mutex_name(number)); }
Handle mtx_create(const char16_t* name) { return platform::create_mutex(mutex_name(name)); }
Handle mtx_open(const char16_t* name) { return platform::open_mutex(mutex_name(name)); }
int mtx_lock(Handle mutex) { return wait(mutex, platform::kForever) == WaitResult::kSignalled; }
void mtx_unlock(Handle mutex) { platform::unlock_mutex(mutex); }
void mtx_destroy(Handle mutex) { platform::close_object(mutex); }

Handle sph_create(int number, int initial, int maximum) {
    return platform::create_semaphore(semaphore_name(number), initial, maximum);
}
Handle sph_create(const char16_t* name, int initial, int maximum) {
    return platform::create_semaphore(semaphore_name(name), initial, maximum);
}
Handle sph_open(const char16_t* name) { return platform::open_semaphore(semaphore_name(name)); }
int sph_lock(Handle semaphore) { return mtx_lock(semaphore); }
int sph_unlock(Handle semaphore, int count, int* previous) {
    return platform::release_semaphore(semaphore, count, previous);
}
void sph_destroy(Handle semaphore) { platform::close_object(semaphore); }

Handle evt_create(int number) { return evt_create_manual(number, 0, 0); }
Handle evt_create(const char16_t* name) { return evt_create_manual(name, 0, 0); }
Handle evt_create_manual(int number, int manual_reset, int signalled) {
    return platform::create_event(event_name(number), manual_reset, signalled);
}
Handle evt_create_manual(const char16_t* name, int manual_reset, int signalled) {
    return platform::create_event(event_name(name), manual_reset, signalled);
}
Handle evt_open(const char16_t* name) { return platform::open_event(event_name(name)); }
void evt_wait(Handle event) { wait(event, platform::kForever); }
int evt_timewait(Handle event, int64_t ms) {
    return wait(event, static_cast<uint32_t>(ms)) != WaitResult::kTimeout;
}

int evt_multi_timewait(const Handle* objects, int count, int wait_for_all, int64_t ms) {
    if (!objects || count <= 0) return -1;
    const WaitResult result = platform::wait_for_objects({objects, static_cast<size_t>(count)},
                                                         wait_for_all, static_cast<uint32_t>(ms));
    switch (result.outcome) {
        case WaitResult::kSignalled:
            return result.index + 1;
        case WaitResult::kAbandoned:
            return 10000 + result.index;
        case WaitResult::kTimeout:
            return 0;
        default:
            return -1;
    }
}

void evt_signal(Handle event) { platform::set_event(event); }
void evt_no_signal(Handle event) { platform::reset_event(event); }
void evt_pulse_signal(Handle event) { platform::pulse_event(event); }
void evt_destroy(Handle event) { platform::close_object(event); }

Handle shm_alloc(const char16_t* name, uint32_t size) {
    return platform::create_memory(name, size);
}
Handle shm_alloc(int number, uint32_t size) {
    return platform::create_memory(memory_name(number), size);
}
Handle shm_alloc_exist(const char16_t* name) { return platform::open_memory(name); }
Handle shm_alloc_exist(int number) { return platform::open_memory(memory_name(number)); }
void* shm_attach(Handle memory) { return platform::map_memory(memory); }
uint32_t shm_size(Handle memory) { return platform::memory_size(memory); }
void shm_detach(void* view) { platform::unmap_memory(view); }
void shm_free(Handle memory) { platform::close_object(memory); }

int IsRegSingleInst(const char16_t* name) {
    const Handle mark = mtx_open(name);
    mtx_destroy(mark);
    return mark != 0;
}

int RegSingleInst(const char16_t* name) {
    std::lock_guard guard(marks().lock);
    Handle& mark = marks().set[name];
    if (!mark) mark = mtx_create(name);
    return mark != 0;
}

int DeregSingleInst(const char16_t* name) {
    std::lock_guard guard(marks().lock);
    const auto mark = marks().set.extract(name);
    if (mark) mtx_destroy(mark.mapped());
    return 1;
}

}  // namespace zn
