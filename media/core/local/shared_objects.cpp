#include "media/core/local/shared_objects.h"

#include "common/sync/objects.h"

namespace zn {
namespace {

constexpr int kKeys = 2048;

}  // namespace

int ShsNewKey(int start) {
    for (int key = start; key < start + kKeys; ++key) {
        const Handle taken = shm_alloc_exist(key);
        if (!taken) return key;
        shm_free(taken);
    }
    return -1;
}

bool PatientMutex::open(int key) {
    close();
    mutex_ = mtx_create(key);
    return mutex_ != 0;
}

void PatientMutex::close() {
    if (mutex_) mtx_destroy(mutex_);
    mutex_ = 0;
}

bool PatientMutex::lock(int64_t ms) {
    const bool locked = mutex_ && evt_timewait(mutex_, in_vain_ ? 0 : ms);
    in_vain_ = !locked;
    return locked;
}

void PatientMutex::unlock() { mtx_unlock(mutex_); }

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
    answer_event = evt_create(key + kKeys);
    third_event = evt_create(key + 2 * kKeys);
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
    if (key < 0 || capacity < 0) return 0;
    if (!block_.create(key, sizeof(STREAMHDR) + capacity) || !mutex_.open(key)) return Destroy(), 0;
    key_ = key;
    return 1;
}

int ShStream::Open(int key) {
    if (key < 0) return 0;
    if (!block_.open(key, sizeof(STREAMHDR)) || !mutex_.open(key)) return Destroy(), 0;
    key_ = key;
    return 1;
}

void ShStream::Destroy() {
    block_.close();
    mutex_.close();
    key_ = -1;
}

int ShStream::Lock(STREAMHDR*& header, int offset) {
    if (!IsOpen() || offset < 0 || offset + sizeof(STREAMHDR) > block_.size() || !mutex_.lock())
        return 0;
    header = reinterpret_cast<STREAMHDR*>(block_.data() + offset);
    return 1;
}

int64_t ShStream::PeekTime() const {
    auto& time = *reinterpret_cast<int64_t*>(block_.data() + offsetof(STREAMHDR, time));
    return std::atomic_ref(time).load(std::memory_order_relaxed);
}

bool frame_fits(const STREAMHDR& header, int64_t room) {
    return header.header_size == sizeof(STREAMHDR) && header.data_length >= 0 &&
           header.features_length >= 0 &&
           int64_t{sizeof(STREAMHDR)} + header.data_length + header.features_length <= room;
}

}  // namespace zn
