// The kernel objects behind the keys of blocks.h. Another process may hold any of their locks and
// not give it back, because it was stopped or hangs. So nobody waits for a lock without limit.
#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "common/types.h"
#include "media/core/local/blocks.h"

namespace zn {

constexpr int kShsKeys = 2048;

// Milliseconds to wait for a lock. Only a process that was stopped, that looks at a frame, or that
// waits for the recorder's answer holds one for longer.
constexpr int64_t kShsLockWait = 20;

// The first of the 2048 keys from `start` on that no shared memory uses; -1 when all are in use.
int ShsNewKey(int start);

class SharedMutex {
 public:
    SharedMutex() = default;
    ~SharedMutex() { close(); }
    SharedMutex(const SharedMutex&) = delete;
    SharedMutex& operator=(const SharedMutex&) = delete;

    bool open(int key);
    void close();
    bool lock(int64_t ms);
    void unlock();
    // Whether the last owner died while it had the mutex, and may have written only half of its
    // data. Only for the one who has the mutex now.
    bool is_orphaned() const { return is_orphaned_; }
    // For how many milliseconds this process has tried in vain to lock it; 0 when the last try
    // succeeded.
    int64_t kept_ms() const;

 private:
    Handle mutex_ = 0;
    bool is_orphaned_ = false;                // guarded by the mutex itself
    std::atomic<int64_t> in_vain_since_ = 0;  // hqtime_now_ms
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

    Handle request_event = 0;  // a console has written a request, or has freed a buffer
    Handle answer_event = 0;   // the recorder has answered
    Handle third_event = 0;    // the recorder has announced a recorded frame
    SharedMutex mutex;         // guards the block's words
};

// A block of words that two processes talk through.
template <class Words>
class ShsBlock {
 public:
    bool create(int key) { return open_objects(key, memory_.create(key, sizeof(Words))); }
    bool open(int key) {
        return open_objects(key, memory_.open(key, sizeof(Words)) &&
                                     word(offsetof(Words, size)) == int{sizeof(Words)});
    }
    void close() {
        memory_.close();
        sync.Destroy();
    }
    int key() const { return key_; }
    Words& words() const { return *reinterpret_cast<Words*>(memory_.data()); }
    // A word that is read and written without the lock.
    std::atomic_ref<int32_t> word(size_t offset) const {
        return std::atomic_ref(*reinterpret_cast<int32_t*>(memory_.data() + offset));
    }

    ShsBlkSync sync;

 private:
    bool open_objects(int key, bool has_memory) {
        key_ = key;
        return has_memory && sync.Create(key);
    }

    int key_ = -1;
    SharedBlock memory_;
};

// There are several listen blocks, because a console that is stopped while it asks keeps one of
// them locked.
constexpr int kListenBlocks = 5;
constexpr int listen_block_key(int listen_key, int i) { return listen_key + i * 4 * kShsKeys; }

using ListenBlock = ShsBlock<SHSLBLK>;
using SessionBlock = ShsBlock<SHSSBLK>;

// The buffers of one stream, of which it uses one at a time. The stream may move to another buffer
// at any time; a thread that has locked the old one keeps it until Unlock. Each thread unlocks what
// it has locked itself.
class ShStream {
 public:
    int Create(int key, int capacity);
    int Open(int key);  // an opened buffer stays mapped, because the stream may come back to it
    void Destroy();
    int key() const;       // the key of the buffer in use; -1 without one
    int capacity() const;  // bytes after the header

    // Locks the buffer and returns its first byte; null without a buffer, or when somebody else
    // keeps it for longer than `ms`.
    char* Lock(int64_t ms);
    // Locks the buffer and returns its frame. Empties a frame whose lengths do not fit the buffer,
    // and one that a process had locked when it died.
    STREAMHDR* LockFrame(int64_t ms);
    // Moves the stream to another of its buffers, locks and empties that, and returns its first
    // byte; null when no other one is free.
    char* LockOther();
    void Unlock();
    // The frame that the calling thread has locked, and the key of its buffer; null without one.
    STREAMHDR* Held(int& key) const;
    int64_t KeptMs() const;
    // The time of the frame, read without the lock, to see whether there is a new frame.
    int64_t PeekTime() const;

 private:
    struct Buffer {
        int key;
        SharedBlock block;
        SharedMutex mutex;
    };
    using BufferRef = std::shared_ptr<Buffer>;
    struct Hold {
        std::thread::id thread;
        BufferRef buffer;
    };

    int use(BufferRef buffer);
    BufferRef latest() const;
    BufferRef lock_latest(int64_t ms);
    const Hold* own_hold() const;

    mutable std::mutex guard_;  // guards what follows; nobody waits for a buffer while holding it
    BufferRef latest_;
    std::vector<BufferRef> buffers_;  // all that the stream has used
    std::vector<Hold> held_;
};

// Whether header, data and features lie within `room` bytes from the header on.
bool frame_fits(const STREAMHDR& header, int64_t room);

}  // namespace zn
