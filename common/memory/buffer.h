// A growing buffer that collects the bytes of frames and packets, and the comparison of memory.
#pragma once

#include <cstdint>
#include <memory>

namespace zn {

// Not thread-safe. Functions return 1 or 0; a failure leaves the bytes as they were.
class LBuf {
 public:
    explicit LBuf(int step = 0) : step_(step) {}

    // Makes room for `capacity` bytes, and not one more, because programs outside the suite rely on
    // get_max().
    int ensure_max(int capacity, int = 0);
    // Adds `count` bytes that the caller has written behind the present ones. A negative `count`
    // drops bytes at the end.
    void add_len(int count) { length_ += count; }
    // Appends. When the buffer must grow, it gets room for `step` bytes after the present ones, or
    // for `count` if that is more. Step 0 stands for the buffer's own step.
    int add_mem(const void* data, int count, int step = 0);
    // Drops bytes at the front.
    int shift_mem(int count);
    void clear() { length_ = 0; }

    uint8_t* get_ptr() const { return data_.get(); }
    int get_len() const { return length_; }

    // ---- Only for programs outside the suite
    int get_max() const { return capacity_; }
    void inc_max(int step) { step_ = step; }
    int get_inc_max() const { return step_; }
    // Gives the block to the caller, who frees it with delete[], and leaves the buffer empty.
    uint8_t* fetch_ptr();

 private:
    std::unique_ptr<uint8_t[]> data_;
    int length_ = 0, capacity_ = 0;
    int step_;
};

using HLBUF = LBuf*;

// ---- Only for programs outside the suite

// LBuf for callers that hold a handle. lbuf_create returns null when there is no memory.
HLBUF lbuf_create();
void lbuf_destroy(HLBUF buffer);
int lbuf_ensure_max(HLBUF buffer, int capacity, int = 0);
void lbuf_clear(HLBUF buffer);
void lbuf_add_len(HLBUF buffer, int count);
int lbuf_add_mem(HLBUF buffer, const void* data, int count, int step);
int lbuf_shift_mem(HLBUF buffer, int count);
uint8_t* lbuf_ptr(HLBUF buffer);
uint8_t* lbuf_fetch(HLBUF buffer);
int lbuf_len(HLBUF buffer);
int lbuf_max(HLBUF buffer);

// Returns 0 when the blocks are equal or one of them is null, otherwise 1 or -1 by the first byte
// that differs.
int mem_compare(const void* a, const void* b, uint64_t length);

}  // namespace zn
