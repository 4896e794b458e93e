// Writes one block of a stream bit by bit.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace zn::mpeg4 {

class BitWriter {
 public:
    // Stores whole words, so up to 7 bytes after the end of the code are overwritten.
    explicit BitWriter(uint8_t* out) : begin_(out), out_(out) {}

    // 1 to 32 bits; what stands above them in the value must be 0.
    BitWriter& put(int count, uint32_t value) {
        used_ += count;
        last_ |= uint64_t{value} << (64 - used_);
        const uint64_t word = __builtin_bswap64(last_);
        std::memcpy(out_, &word, sizeof word);
        out_ += used_ / 8;
        last_ <<= used_ & ~7;
        used_ %= 8;
        return *this;
    }
    // Fills the last byte up with a zero and then ones; adds a whole such byte when the last one is
    // full. Headers and pictures end this way.
    void end() {
        const int filling = 8 - used_;
        put(filling, (1u << (filling - 1)) - 1);
    }
    size_t size() const { return out_ - begin_; }  // in whole bytes

 private:
    uint8_t* begin_;
    uint8_t* out_;
    uint64_t last_ = 0;  // the bits of the byte that is not full, from the top down
    unsigned used_ = 0;  // how many those are
};

}  // namespace zn::mpeg4
