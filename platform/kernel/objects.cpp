#include "platform/kernel/objects.h"

#include <signal.h>
#include <unistd.h>

#include <algorithm>
#include <mutex>
#include <new>
#include <unordered_map>

#include "platform/kernel/handles.h"
#include "platform/kernel/shared/names.h"

namespace platform {
namespace {

// A program has each object only once in its memory, however many handles it makes, because the
// list of the mutexes that a thread owns refers to them by address.
struct OwnObjects {
    std::mutex lock;  // guards all below, and the holders of all objects
    std::unordered_map<int, Object*> by_segment;
    std::unordered_multimap<void*, Object*> views;  // an address comes once for each map_memory
};

OwnObjects& own() {
    static OwnObjects& all = *new OwnObjects;  // outlives all clean-up code
    return all;
}

constexpr size_t kPage = 4096;
constexpr size_t kRecordRoom =
    (sizeof(ObjectRecord) + kLongestObjectName * sizeof(char16_t) + kPage - 1) / kPage * kPage;

void init_mutex(pthread_mutex_t* mutex) {
    pthread_mutexattr_t how;
    pthread_mutexattr_init(&how);
    pthread_mutexattr_settype(&how, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setpshared(&how, PTHREAD_PROCESS_SHARED);
    pthread_mutexattr_setrobust(&how, PTHREAD_MUTEX_ROBUST);
    pthread_mutex_init(mutex, &how);
    pthread_mutexattr_destroy(&how);
}

// What a new object is to be.
struct Parameters {
    ObjectKind kind;
    uint32_t state = 0;
    uint32_t maximum = 0;
    bool manual_reset = false;
    uint32_t size = 0;  // of a memory
};

void fill_record(ObjectRecord* record, const Parameters& how) {
    record->mark = ObjectRecord::kMark;
    record->kind = how.kind;
    record->state = how.state;
    record->maximum = how.maximum;
    record->manual_reset = how.manual_reset;
    if (how.kind == ObjectKind::kMutex) init_mutex(&record->mutex);
}

Segment new_segment(std::u16string_view name, const Parameters& how) {
    const size_t record_size = how.kind == ObjectKind::kMemory
                                   ? kRecordRoom
                                   : sizeof(ObjectRecord) + name.size() * sizeof(char16_t);
    Segment made = Segment::create(record_size + how.size);
    if (!made) return made;
    auto* record = new (made.data()) ObjectRecord{};
    fill_record(record, how);
    record->name_length = name.size();
    std::ranges::copy(name, reinterpret_cast<char16_t*>(record + 1));
    return made;
}

// This program's object for a segment that was just found or made. Under the lock.
Object* adopt(Segment segment, ObjectKind kind) {
    auto* record = reinterpret_cast<ObjectRecord*>(segment.data());
    if (!segment || record->kind != kind) return nullptr;
    if (kind == ObjectKind::kMemory && segment.size() <= kRecordRoom) return nullptr;
    Object*& known = own().by_segment[segment.id()];
    if (known) {
        ++known->holders;
    } else {
        known = new Object{record, std::move(segment)};
    }
    return known;
}

ObjectHandle create(std::u16string_view name, const Parameters& how) {
    if (name.size() > kLongestObjectName) return 0;
    Object* object;
    if (name.empty()) {
        object = new Object{new ObjectRecord{}, {}};
        fill_record(object->record, how);
    } else {
        std::lock_guard guard(own().lock);
        object =
            adopt(find_or_enter_object(name, [&] { return new_segment(name, how); }), how.kind);
    }
    return object ? new_handle(object) : 0;
}

ObjectHandle open(std::u16string_view name, ObjectKind kind) {
    Object* object;
    {
        std::lock_guard guard(own().lock);
        object = adopt(find_object(name), kind);
    }
    return object ? new_handle(object) : 0;
}

// Whether another thread of this program owns the mutex, which must then stay in its place until
// the program ends. If the calling thread owns it, it is unlocked here.
bool still_owned(ObjectRecord& mutex) {
    const auto owner = [&] { return static_cast<pid_t>(mutex.lock_word() & FUTEX_TID_MASK); };
    while (owner() == gettid() && mutex.unlock()) {
    }
    return owner() != 0 && tgkill(getpid(), owner(), 0) == 0;
}

}  // namespace

void release_object(Object* object) {
    std::lock_guard guard(own().lock);
    if (--object->holders > 0) return;
    ObjectRecord* const record = object->record;
    if (record->kind == ObjectKind::kMutex && still_owned(*record)) return;
    if (object->segment) {
        const int id = object->segment.id();
        own().by_segment.erase(id);
        delete object;
        forget_object(id);
    } else {
        delete record;
        delete object;
    }
}

ObjectHandle create_mutex(std::u16string_view name) {
    return create(name, {.kind = ObjectKind::kMutex});
}

ObjectHandle open_mutex(std::u16string_view name) { return open(name, ObjectKind::kMutex); }

bool unlock_mutex(ObjectHandle mutex) {
    const HeldObject held(mutex, ObjectKind::kMutex);
    return held && held->record->unlock();
}

ObjectHandle create_semaphore(std::u16string_view name, int32_t initial, int32_t maximum) {
    if (initial < 0 || maximum <= 0 || initial > maximum) return 0;
    return create(name, {.kind = ObjectKind::kSemaphore,
                         .state = static_cast<uint32_t>(initial),
                         .maximum = static_cast<uint32_t>(maximum)});
}

ObjectHandle open_semaphore(std::u16string_view name) { return open(name, ObjectKind::kSemaphore); }

bool release_semaphore(ObjectHandle semaphore, int32_t count, int32_t* previous) {
    const HeldObject held(semaphore, ObjectKind::kSemaphore);
    if (!held || count <= 0) return false;
    ObjectRecord& record = *held->record;
    uint32_t old = record.state;
    do {
        if (uint64_t{old} + count > record.maximum) return false;
    } while (!record.state.compare_exchange_weak(old, old + count));
    // If the program is killed here, the count is raised, but nobody wakes. The sleepers sleep on,
    // as if the program had died before its release. The next thread that comes takes the count.
    futex_wake_all(record.state);
    if (previous) *previous = old;
    return true;
}

ObjectHandle create_event(std::u16string_view name, bool manual_reset, bool signalled) {
    return create(name, {.kind = ObjectKind::kEvent,
                         .state = signalled ? ObjectRecord::kSignalled : 0,
                         .manual_reset = manual_reset});
}

ObjectHandle open_event(std::u16string_view name) { return open(name, ObjectKind::kEvent); }

bool set_event(ObjectHandle event) {
    const HeldObject held(event, ObjectKind::kEvent);
    if (held) held->record->signal();
    return bool(held);
}

bool reset_event(ObjectHandle event) {
    const HeldObject held(event, ObjectKind::kEvent);
    if (held) held->record->state &= ~ObjectRecord::kSignalled;
    return bool(held);
}

bool pulse_event(ObjectHandle event) {
    const HeldObject held(event, ObjectKind::kEvent);
    if (!held) return false;
    FutexWord& state = held->record->state;
    if (held->record->manual_reset) {
        futex_change_and_wake(state, FUTEX_OP_ADD, ObjectRecord::kPulse);
        state &= ~ObjectRecord::kSignalled;
    } else if (futex_change_and_wake(state, FUTEX_OP_OR, ObjectRecord::kSignalled) == 0) {
        state &= ~ObjectRecord::kSignalled;
    }
    return true;
}

ObjectHandle create_memory(std::u16string_view name, uint32_t size) {
    return size && !name.empty() ? create(name, {.kind = ObjectKind::kMemory, .size = size}) : 0;
}

ObjectHandle open_memory(std::u16string_view name) { return open(name, ObjectKind::kMemory); }

uint32_t memory_size(ObjectHandle memory) {
    const HeldObject held(memory, ObjectKind::kMemory);
    return held ? held->segment.size() - kRecordRoom : 0;
}

void* map_memory(ObjectHandle memory) {
    const HeldObject held(memory, ObjectKind::kMemory);
    if (!held) return nullptr;
    void* const view = held->segment.data() + kRecordRoom;
    std::lock_guard guard(own().lock);
    own().views.emplace(view, held.get());
    ++held->holders;
    return view;
}

void unmap_memory(void* view) {
    Object* object;
    {
        std::lock_guard guard(own().lock);
        const auto found = own().views.find(view);
        if (found == own().views.end()) return;
        object = found->second;
        own().views.erase(found);
    }
    release_object(object);
}

}  // namespace platform
