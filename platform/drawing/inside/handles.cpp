#include "platform/drawing/inside/handles.h"

#include <mutex>
#include <unordered_map>

namespace platform {
namespace {

struct Table {
    std::mutex lock;          // guards both
    uintptr_t last = 0xFFFF;  // no number is used twice
    std::unordered_map<const void*, std::shared_ptr<HandledObject>> objects;
};

Table& table() {
    static Table& the = *new Table;  // never destroyed: clean-up code that runs last uses it, too
    return the;
}

}  // namespace

void* add_handle(std::shared_ptr<HandledObject> object) {
    Table& all = table();
    const std::lock_guard guard(all.lock);
    void* const handle = object->handle = reinterpret_cast<void*>(++all.last);
    all.objects[handle] = std::move(object);
    return handle;
}

std::shared_ptr<HandledObject> find_handle(const void* handle) {
    Table& all = table();
    const std::lock_guard guard(all.lock);
    const auto found = all.objects.find(handle);
    return found == all.objects.end() ? nullptr : found->second;
}

bool remove_handle(const void* handle) {
    // Holds the object, so that it ends outside the lock.
    const std::shared_ptr<HandledObject> object = find_handle(handle);
    if (!object) return false;
    const std::lock_guard guard(table().lock);
    return object->kept || table().objects.erase(handle) > 0;
}

}  // namespace platform
