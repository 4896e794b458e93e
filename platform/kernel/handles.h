// This program's handles: small numbers for the objects that it holds.
#pragma once

#include <pthread.h>

#include "platform/kernel/objects.h"
#include "platform/kernel/shared/record.h"
#include "platform/kernel/shared/segment.h"

namespace platform {

struct Object {
    ObjectRecord* record;
    Segment segment;  // where the record lies; empty when only this program knows the object
    int holders = 1;  // handles and views of this program

    // Of a thread.
    pthread_t thread = {};
    std::atomic<pid_t> tid = 0;  // 0 until it runs
    std::atomic<int> nice = 0;
};

// Takes over one of the object's holders. 0 when all handles are in use.
ObjectHandle new_handle(Object* object);

// The object behind a handle, or none. It stays for as long as this exists, whoever closes the
// handle meanwhile.
class HeldObject {
 public:
    explicit HeldObject(ObjectHandle handle);
    HeldObject(ObjectHandle handle, ObjectKind kind);
    ~HeldObject();
    HeldObject(const HeldObject&) = delete;
    HeldObject& operator=(const HeldObject&) = delete;

    explicit operator bool() const { return object_; }
    Object* operator->() const { return object_; }
    Object* get() const { return object_; }

 private:
    ObjectHandle handle_;
    Object* object_;
};

// Ends one holder's interest in the object.
void release_object(Object* object);

// What closing a thread's handle does with the thread.
void let_thread_go(Object& thread);

}  // namespace platform
