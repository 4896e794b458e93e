#include "media/core/local/shared_objects.h"

#include <string.h>

#include <algorithm>

#include "common/sync/objects.h"
#include "common/time/clocks.h"

namespace zn {

int ShsNewKey(int start) {
    for (int key = start; key < start + kShsKeys; ++key) {
        const Handle taken = shm_alloc_exist(key);
        if (!taken) return key;
        shm_free(taken);
    }
    return -1;
}

bool SharedMutex::open(int key) {
    close();
    mutex_ = mtx_create(key);
    return mutex_ != 0;
}

void SharedMutex::close() {
    if (mutex_) mtx_destroy(mutex_);
    mutex_ = 0;
}

bool SharedMutex::lock(int64_t ms) {
    const int taken = mutex_ ? evt_multi_timewait(&mutex_, 1, 0, ms) : 0;
    const bool locked = taken > 0;
    if (locked) {
        is_orphaned_ = taken != 1;
        in_vain_since_ = 0;
    } else if (!in_vain_since_) {
        in_vain_since_ = hqtime_now_ms();
    }
    return locked;
}

void SharedMutex::unlock() { mtx_unlock(mutex_); }

int64_t SharedMutex::kept_ms() const {
    const int64_t since = in_vain_since_;
    return since ? std::max<int64_t>(1, hqtime_now_ms() - since) : 0;
}

bool SharedBlock::create(int key, uint32_t size) {
    close();
    memory_ = shm_alloc(key, size);
    return attach(size);
}

bool SharedBlock::open(int key, uint32_t least_size) {
    close();
    memory_ = shm_alloc_exist(key);
    return attach(least_size);
}

bool SharedBlock::attach(uint32_t least_size) {
    size_ = memory_ ? shm_size(memory_) : 0;
    if (memory_ && size_ >= least_size) data_ = static_cast<char*>(shm_attach(memory_));
    if (!data_) close();
    return data_;
}

void SharedBlock::close() {
    if (data_) shm_detach(data_);
    if (memory_) shm_free(memory_);
    data_ = nullptr;
    memory_ = 0;
    size_ = 0;
}

int ShsBlkSync::Create(int key) {
    Destroy();
    request_event = evt_create(key);
    answer_event = evt_create(key + kShsKeys);
    third_event = evt_create(key + 2 * kShsKeys);
    if (mutex.open(key) && request_event && answer_event && third_event) return 1;
    Destroy();
    return 0;
}

void ShsBlkSync::Destroy() {
    for (Handle* event : {&request_event, &answer_event, &third_event}) {
        if (*event) evt_destroy(*event);
        *event = 0;
    }
    mutex.close();
}

int ShStream::Create(int key, int capacity) {
    auto buffer = std::make_shared<Buffer>();
    buffer->key = key;
    return key >= 0 && capacity >= 0 && buffer->block.create(key, sizeof(STREAMHDR) + capacity) &&
           buffer->mutex.open(key) && use(std::move(buffer));
}

int ShStream::Open(int key) {
    if (key < 0) return 0;
    {
        const std::lock_guard guard(guard_);
        if (latest_ && latest_->key == key) return 1;
        const auto known = std::ranges::find(buffers_, key, &Buffer::key);
        if (known != buffers_.end()) return latest_ = *known, 1;
    }
    auto buffer = std::make_shared<Buffer>();
    buffer->key = key;
    return buffer->block.open(key, sizeof(STREAMHDR)) && buffer->mutex.open(key) &&
           use(std::move(buffer));
}

int ShStream::use(BufferRef buffer) {
    const std::lock_guard guard(guard_);
    buffers_.push_back(buffer);
    latest_ = std::move(buffer);
    return 1;
}

void ShStream::Destroy() {
    const std::lock_guard guard(guard_);
    buffers_.clear();
    latest_.reset();
}

ShStream::BufferRef ShStream::latest() const {
    const std::lock_guard guard(guard_);
    return latest_;
}

int ShStream::key() const {
    const BufferRef buffer = latest();
    return buffer ? buffer->key : -1;
}

int ShStream::capacity() const {
    const BufferRef buffer = latest();
    return buffer ? static_cast<int>(buffer->block.size() - sizeof(STREAMHDR)) : 0;
}

ShStream::BufferRef ShStream::lock_latest(int64_t ms) {
    for (;;) {
        BufferRef buffer = latest();
        if (!buffer || !buffer->mutex.lock(ms)) return nullptr;
        const std::lock_guard guard(guard_);
        if (buffer == latest_) return held_.emplace_back(std::this_thread::get_id(), buffer).buffer;
        buffer->mutex.unlock();  // the stream has moved to another buffer meanwhile
    }
}

char* ShStream::Lock(int64_t ms) {
    const BufferRef buffer = lock_latest(ms);
    return buffer ? buffer->block.data() : nullptr;
}

STREAMHDR* ShStream::LockFrame(int64_t ms) {
    const BufferRef buffer = lock_latest(ms);
    if (!buffer) return nullptr;
    auto* const header = reinterpret_cast<STREAMHDR*>(buffer->block.data());
    if (buffer->mutex.is_orphaned() || !frame_fits(*header, buffer->block.size())) *header = {};
    return header;
}

char* ShStream::LockOther() {
    const std::lock_guard guard(guard_);
    for (const BufferRef& buffer : buffers_) {
        if (buffer == latest_ || !buffer->mutex.lock(0)) continue;
        latest_ = buffer;
        held_.emplace_back(std::this_thread::get_id(), buffer);
        memset(buffer->block.data(), 0, sizeof(STREAMHDR));
        return buffer->block.data();
    }
    return nullptr;
}

const ShStream::Hold* ShStream::own_hold() const {
    const auto found = std::ranges::find(held_, std::this_thread::get_id(), &Hold::thread);
    return found == held_.end() ? nullptr : &*found;
}

void ShStream::Unlock() {
    BufferRef buffer;
    {
        const std::lock_guard guard(guard_);
        const Hold* const own = own_hold();
        if (!own) return;
        buffer = own->buffer;
        held_.erase(held_.begin() + (own - held_.data()));
    }
    buffer->mutex.unlock();
}

STREAMHDR* ShStream::Held(int& key) const {
    const std::lock_guard guard(guard_);
    const Hold* const own = own_hold();
    if (!own) return nullptr;
    key = own->buffer->key;
    return reinterpret_cast<STREAMHDR*>(own->buffer->block.data());
}

int64_t ShStream::KeptMs() const {
    const BufferRef buffer = latest();
    return buffer ? buffer->mutex.kept_ms() : 0;
}

int64_t ShStream::PeekTime() const {
    const BufferRef buffer = latest();
    if (!buffer) return 0;
    char* const time = buffer->block.data() + offsetof(STREAMHDR, time);
    return std::atomic_ref(*reinterpret_cast<int64_t*>(time)).load(std::memory_order_relaxed);
}

bool frame_fits(const STREAMHDR& header, int64_t room) {
    return header.header_size == sizeof(STREAMHDR) && header.data_length >= 0 &&
           header.features_length >= 0 &&
           int64_t{sizeof(STREAMHDR)} + header.data_length + header.features_length <= room;
}

}  // namespace zn
