// The table of handles: numbers that stand for contexts, pens, icons and the other drawing objects.
#pragma once

#include <memory>

namespace platform {

struct HandledObject {
    virtual ~HandledObject() = default;
    void* handle = nullptr;
    bool kept = false;  // the platform's own, which nobody can delete
};

void* add_handle(std::shared_ptr<HandledObject> object);
std::shared_ptr<HandledObject> find_handle(const void* handle);
bool remove_handle(const void* handle);

// Null also for the handle of another kind of object.
template <class Kind>
std::shared_ptr<Kind> find_object(const void* handle) {
    return std::dynamic_pointer_cast<Kind>(find_handle(handle));
}

// Makes the object one that nobody can delete.
template <class Handle>
Handle for_good(Handle handle) {
    find_handle(handle)->kept = true;
    return handle;
}

}  // namespace platform
