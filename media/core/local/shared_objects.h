// The kernel objects behind the keys.
#pragma once

#include <atomic>

#include "common/types.h"
#include "media/core/local/blocks.h"

namespace zn {

// The first key from `start` on, of 2048, that no memory has; -1 when all are taken.
int ShsNewKey(int start);

// A mutex that another process may hold and not give back, because it was stopped or hangs. Who
// waits for it in vain once does not wait again until it was free.
class PatientMutex {
 public:
    PatientMutex() = default;
    ~PatientMutex() { close(); }
    PatientMutex(const PatientMutex&) = delete;
    PatientMutex& operator=(const PatientMutex&) = delete;

    bool open(int key);
    void close();
    bool lock(int64_t ms = 20);
    void unlock();

 private:
    Handle mutex_ = 0;
    std::atomic<bool> in_vain_ = false;
};

// Memory with a key, mapped once for as long as it is open.
class SharedBlock {
 public:
    SharedBlock() = default;
    ~SharedBlock() { close(); }
    SharedBlock(const SharedBlock&) = delete;
    SharedBlock& operator=(const SharedBlock&) = delete;

    bool create(int key, uint32_t size);
    bool open(int key, uint32_t least_size);
    void close();
    char* data() const { return data_; }
    uint32_t size() const { return size_; }

 private:
    bool attach(uint32_t least_size);
    Handle memory_ = 0;
    char* data_ = nullptr;
    uint32_t size_ = 0;
};

// What two processes need to talk through a block.
class ShsBlkSync {
 public:
    ~ShsBlkSync() { Destroy(); }
    int Create(int key);
    void Destroy();

    Handle request_event = 0;  // a console has written a request
    Handle answer_event = 0;   // the recorder has answered
    Handle third_event = 0;    // part of the set; nobody signals it
    PatientMutex mutex;        // guards the block's words
};

// One frame buffer, or an audio buffer.
class ShStream {
 public:
    int Create(int key, int capacity);
    int Open(int key);
    void Destroy();
    bool IsOpen() const { return block_.data(); }
    int key() const { return key_; }  // -1 when it is not open

    // The place at `offset`. 0 when the buffer is not there or somebody keeps it.
    int Lock(STREAMHDR*& header, int offset = 0);
    void Unlock() { mutex_.unlock(); }

    // Bytes behind the header.
    int capacity() const { return static_cast<int>(block_.size() - sizeof(STREAMHDR)); }
    // The time of the frame in it, read without the lock: it tells whether a look is worth while.
    int64_t PeekTime() const;

 private:
    SharedBlock block_;
    PatientMutex mutex_;
    int key_ = -1;
};

// Whether header, data and features lie within `room` bytes from the header on.
bool frame_fits(const STREAMHDR& header, int64_t room);

}  // namespace zn
