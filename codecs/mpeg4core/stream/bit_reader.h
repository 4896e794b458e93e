// Reads one block of a stream bit by bit. What lies past its end reads as zeros.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace zn::mpeg4 {

class BitReader {
 public:
    BitReader(const uint8_t* data, size_t size) : data_(data), size_(size) {}

    // The next bits from the top down; at least 57 of the 64 are there.
    uint64_t window() const {
        const size_t byte = position_ / 8;
        uint64_t word;
        if (byte + sizeof word <= size_) [[likely]] {
            std::memcpy(&word, data_ + byte, sizeof word);
        } else {
            word = 0;
            if (byte < size_) std::memcpy(&word, data_ + byte, size_ - byte);
        }
        return __builtin_bswap64(word) << (position_ % 8);
    }

    // Up to 32 bits.
    uint32_t show(int count) const { return static_cast<uint32_t>(window() >> 1 >> (63 - count)); }
    void skip(int count) { position_ += count; }
    uint32_t get(int count) {
        const uint32_t value = show(count);
        skip(count);
        return value;
    }
    bool flag() { return get(1); }

    int bits_to_byte() const { return static_cast<int>(-position_ % 8); }
    void align() { skip(bits_to_byte()); }
    bool at_end() const { return position_ >= size_ * 8; }

 private:
    const uint8_t* data_;
    size_t size_;
    size_t position_ = 0;  // in bits
};

}  // namespace zn::mpeg4
