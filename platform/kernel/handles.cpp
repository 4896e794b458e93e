#include "platform/kernel/handles.h"

#include <atomic>

namespace platform {
namespace {

// A slot's state has two flags and, above them, a count of the calls that use the object right now.
// The slot is free again when the handle is closed and the last of these calls has ended. Closing
// the handle or ending the last call, whichever comes second, clears the slot.
constexpr uint32_t kOpen = 1;
constexpr uint32_t kTaken = 2;
constexpr uint32_t kUser = 4;

struct Slot {
    std::atomic<uint32_t> state;
    Object* object;
};

constexpr uint32_t kSlots = 1 << 16;
Slot slots[kSlots];

Slot* slot_of(ObjectHandle handle) {
    return handle > 0 && handle < static_cast<int>(kSlots) ? &slots[handle] : nullptr;
}

void clear(Slot& slot) {
    Object* const object = slot.object;
    slot.state = 0;
    if (object->record->kind == ObjectKind::kThread) let_thread_go(*object);
    release_object(object);
}

Object* begin_use(ObjectHandle handle) {
    Slot* const slot = slot_of(handle);
    if (!slot) return nullptr;
    uint32_t state = slot->state;
    do {
        if (!(state & kOpen)) return nullptr;
    } while (!slot->state.compare_exchange_weak(state, state + kUser));
    return slot->object;
}

void end_use(ObjectHandle handle) {
    Slot& slot = slots[handle];
    if (slot.state.fetch_sub(kUser) == kTaken + kUser) clear(slot);
}

}  // namespace

ObjectHandle new_handle(Object* object) {
    // The numbers go round, so that a closed one is used again only after all others.
    static std::atomic<uint32_t> last;
    for (uint32_t tried = 0; tried < kSlots; ++tried) {
        const uint32_t i = ++last % kSlots;
        uint32_t free = 0;
        if (i == 0 || !slots[i].state.compare_exchange_strong(free, kTaken)) continue;
        slots[i].object = object;
        slots[i].state = kTaken | kOpen;
        return i;
    }
    release_object(object);
    return 0;
}

bool close_object(ObjectHandle handle) {
    Slot* const slot = slot_of(handle);
    if (!slot) return false;
    const uint32_t state = slot->state.fetch_and(~kOpen);
    if (state == (kTaken | kOpen)) clear(*slot);
    return state & kOpen;
}

HeldObject::HeldObject(ObjectHandle handle) : handle_(handle), object_(begin_use(handle)) {}

HeldObject::HeldObject(ObjectHandle handle, ObjectKind kind) : HeldObject(handle) {
    if (object_ && object_->record->kind != kind) {
        end_use(handle_);
        object_ = nullptr;
    }
}

HeldObject::~HeldObject() {
    if (object_) end_use(handle_);
}

}  // namespace platform
