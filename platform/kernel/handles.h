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
    int holders = 1;  // handles and views of this program, and a thread that runs

    // For a thread only.
    pthread_t thread = {};
    std::atomic<pid_t> tid = 0;  // 0 until it runs
    std::atomic<int> nice = 0;
};

// Makes a handle for the object, whose `holders` must already count that handle. When all handles
// are in use, calls release_object() and returns 0.
ObjectHandle new_handle(Object* object);

// The object behind a handle, or none. The object stays for as long as its HeldObject exists, even
// when another thread closes the handle meanwhile.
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

// Takes one from the object's holders, and frees the object after the last one.
void release_object(Object* object);

// Called when a thread's handle is closed: joins a thread that has ended, and lets one that runs go
// on.
void let_thread_go(Object& thread);

}  // namespace platform
