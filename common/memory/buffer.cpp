#include "common/memory/buffer.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <new>
#include <utility>

namespace zn {

int LBuf::ensure_max(int capacity, int) {
    if (capacity < 0) return 0;
    if (capacity <= capacity_) return 1;
    std::unique_ptr<uint8_t[]> grown(new (std::nothrow) uint8_t[capacity]);
    if (!grown) return 0;
    if (length_) memcpy(grown.get(), data_.get(), length_);
    data_ = std::move(grown);
    capacity_ = capacity;
    return 1;
}

int LBuf::add_mem(const void* data, int count, int step) {
    if (count < 0 || count > INT_MAX - length_) return 0;
    if (count > capacity_ - length_) {
        const int growth = std::max(count, step ? step : step_);
        if (!ensure_max(length_ + std::min(growth, INT_MAX - length_))) return 0;
    }
    if (count) memcpy(data_.get() + length_, data, count);
    length_ += count;
    return 1;
}

int LBuf::shift_mem(int count) {
    if (count <= 0 || count > length_) return 0;
    length_ -= count;
    memmove(data_.get(), data_.get() + count, length_);
    return 1;
}

uint8_t* LBuf::fetch_ptr() {
    length_ = capacity_ = 0;
    return data_.release();
}

HLBUF lbuf_create() { return new (std::nothrow) LBuf; }
void lbuf_destroy(HLBUF buffer) { delete buffer; }
int lbuf_ensure_max(HLBUF buffer, int capacity, int) { return buffer->ensure_max(capacity); }
void lbuf_clear(HLBUF buffer) { buffer->clear(); }
void lbuf_add_len(HLBUF buffer, int count) { buffer->add_len(count); }
int lbuf_add_mem(HLBUF buffer, const void* data, int count, int step) {
    return buffer && buffer->add_mem(data, count, step);
}
int lbuf_shift_mem(HLBUF buffer, int count) { return buffer && buffer->shift_mem(count); }
uint8_t* lbuf_ptr(HLBUF buffer) { return buffer->get_ptr(); }
uint8_t* lbuf_fetch(HLBUF buffer) { return buffer->fetch_ptr(); }
int lbuf_len(HLBUF buffer) { return buffer->get_len(); }
int lbuf_max(HLBUF buffer) { return buffer->get_max(); }

int mem_compare(const void* a, const void* b, uint64_t length) {
    if (!a || !b || !length) return 0;
    const int order = memcmp(a, b, length);
    return (order > 0) - (order < 0);
}

}  // namespace zn
