#include "common/accounts/rights.h"

#include <cstring>

namespace zn {

static bool is_right(int16_t right) { return right >= 0 && right < 256; }

int Bitmask256::GetBit(int16_t right) const {
    return is_right(right) ? bytes[right / 8] >> right % 8 & 1 : 0;
}

void Bitmask256::SetBit(int16_t right, int on) {
    if (!is_right(right)) return;
    const uint8_t bit = 1 << right % 8;
    bytes[right / 8] = on ? bytes[right / 8] | bit : bytes[right / 8] & ~bit;
}

void Bitmask256::SetAll(int on) { memset(bytes, on ? 0xFF : 0, sizeof bytes); }

int operator==(const tagBitmask256& a, const tagBitmask256& b) { return (a != b) == 0; }

int operator!=(const tagBitmask256& a, const tagBitmask256& b) {
    const int order = memcmp(a.bytes, b.bytes, sizeof a.bytes);
    return (order > 0) - (order < 0);
}

Bitmask256 operator&(const tagBitmask256& a, const tagBitmask256& b) {
    Bitmask256 both = a;
    for (int i = 0; i < 32; ++i) both.bytes[i] &= b.bytes[i];
    return both;
}

Bitmask256 operator|(const tagBitmask256& a, const tagBitmask256& b) {
    Bitmask256 either = a;
    for (int i = 0; i < 32; ++i) either.bytes[i] |= b.bytes[i];
    return either;
}

}  // namespace zn
