// The recorder's side of one kind of session: what its consoles ask for, and the streams that they
// get. The session is made when its first console comes and then stays; all consoles of the kind
// share it.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <semaphore>
#include <utility>

#include "common/sync/cs.h"
#include "media/core/local/shared_objects.h"

namespace zn {

// Hands out the keys of the recorder's shared memory.
class ShsKeys {
 public:
    void start(int listen_key) { listen_key_ = next_key_ = listen_key; }
    int listen_key() const { return listen_key_; }
    // Finds a free key and calls `make`, which takes it by making memory with it.
    bool take(const std::function<bool(int key)>& make);

 private:
    std::mutex mutex_;  // guards the time between finding a free key and taking it
    int listen_key_ = -1;
    // take() searches from here on, because trying all used keys would delay a console's start.
    int next_key_ = -1;
};

// What the consoles asked for. The engine takes a request by clearing it.
struct ShsWishes {
    uint64_t started = 0;
    uint64_t with_data = 0;  // cameras that have data for the current query
    uint64_t audio = 0;
    uint64_t stepping = 0;
    uint64_t going = 0;
    int32_t extra = 0;
    MediaRange range{.direction = kStrmForward};
    MediaStep step{.direction = kStrmForward};
    MediaGoto go_to{};
    ThumbSearch search{};
    ThumbRetrieval retrieval{};

    int take_range(uint64_t& cameras, int64_t& from, int64_t& to) {
        const MediaRange taken = std::exchange(range, {.direction = kStrmForward});
        cameras = taken.cameras;
        from = taken.from;
        to = taken.to;
        return cameras != 0;
    }
};

// The SHSSBLK in the session's shared memory, locked for as long as this object lives. Empty
// without a session, or while a console keeps the lock.
class LockedWords {
 public:
    LockedWords() = default;
    explicit LockedWords(std::shared_ptr<SessionBlock> locked) : block_(std::move(locked)) {}
    ~LockedWords() {
        if (block_) block_->sync.mutex.unlock();
    }
    LockedWords(LockedWords&&) = default;
    LockedWords& operator=(LockedWords&& other) noexcept {
        std::swap(block_, other.block_);
        return *this;
    }
    explicit operator bool() const { return block_ != nullptr; }
    SHSSBLK& operator*() const { return block_->words(); }
    SHSSBLK* operator->() const { return &block_->words(); }

 private:
    std::shared_ptr<SessionBlock> block_;
};

class ShsSession {
 public:
    ShsSession(shstype type, ShsKeys& keys) : type_(type), keys_(keys) {}

    // Streams that exist, with a buffer or without. They are declared before the session is made.
    void declare(int32_t id) { declared_ |= uint64_t{1} << id; }
    uint64_t declared() const { return declared_; }
    bool create_stream(int32_t id, int capacity);
    bool has_buffer(int32_t id) const { return streams_[id].key() >= 0; }

    // Opens the session if it is not open, and returns the key of its block; -1 when none can be
    // made.
    int open(const MEDINFO& info);
    void close();
    bool is_open();

    // Takes the consoles' request, if there is one.
    int take_request(shsreq& code);
    // Whether the request that has not been taken yet is a stop.
    bool is_stop_waiting();
    // Sleeps until a console asks for something or gives a buffer back, at most `ms`. Before the
    // first console has come, sleeps without limit until it comes or release_waiting is called.
    // Must not be used for the live session: its consoles send no signal that would end the sleep.
    void wait_for_console(int64_t ms);
    void release_waiting() { opened_.release(); }
    // Returns what `use` returns for the wishes; 0 without a session.
    template <class Use>
    int with(Use use) {
        const CsGuard guard(lock_);
        return block_ ? use(wishes_) : 0;
    }
    // Read and replace one set of cameras or channels.
    int get(uint64_t ShsWishes::* bits, uint64_t& value) {
        return with([&](const ShsWishes& wishes) { return value = wishes.*bits, 1; });
    }
    int set(uint64_t ShsWishes::* bits, uint64_t value) {
        with([&](ShsWishes& wishes) { return wishes.*bits = value, 1; });
        return 1;
    }
    int32_t audio_id();
    void add_audio(int32_t id);

    // Locks the frame buffer of a stream, for which it waits up to `ms`. When consoles have kept
    // the buffer for longer than `patience` (in ms), the stream moves to another one.
    int lock(int32_t id, STREAMHDR*& header, int64_t ms, int64_t patience);
    int lock(int32_t id, STREAMHDR*& header);
    void unlock(int32_t id);
    // 1 when the buffer is free and the stream is started. In the query session, the stream's
    // camera must also have data for the query.
    int check(int32_t id);
    // 1 when the buffer is free and the stream is among those that `wanted` returns.
    int check(int32_t id, uint64_t (*wanted)(const ShsWishes&));
    int announce(int32_t id);
    void announce_again(int32_t id);
    int drop_frame(int32_t id);

    int lock_audio(STREAMHDR*& at, int size);
    void announce_audio(int size);
    void unlock_audio();

 private:
    std::shared_ptr<SessionBlock> new_block(const SHSSBLK& words);
    LockedWords lock_words();
    void move_session();
    void handle(SHSSBLK& words);
    void stop(SHSSBLK& words, uint64_t cameras);
    void stop_audio(SHSSBLK& words, uint64_t channels);
    ShStream* find(int32_t id);
    char* move_stream(int32_t id);

    const shstype type_;
    ShsKeys& keys_;
    std::counting_semaphore<> opened_{0};  // released for the first console, or to end the wait
    std::atomic<uint64_t> declared_ = 0;
    ShStream streams_[kShsStreams];  // with locks of their own

    Cs lock_;  // guards what follows
    std::shared_ptr<SessionBlock> block_;
    SHSSBLK own_{};  // our copy of the fields that consoles only read: those before `request`
    ShsWishes wishes_;
    // The audio buffer that is being filled, and the locked block while a record is written.
    int audio_index_ = 0;
    int audio_bytes_ = 0;
    int audio_records_ = 0;
    LockedWords audio_words_;
};

}  // namespace zn
