#include "net/sockets/send_cap.h"

#include <algorithm>

namespace zn {

void SendCap::begin_send(int64_t now_ms) {
    if (next_ == kNothingNew) return;
    cap_ = next_ > 0 ? next_ : kNone;
    next_ = kNothingNew;
    paid_until_us_ = now_ms * 1000;
}

int64_t SendCap::charge(int64_t bytes, int64_t now_ms) {
    if (cap_ <= 0 || bytes <= 0) return 0;
    const int64_t bytes_a_second = int64_t{cap_} * 128;
    const int64_t now_us = now_ms * 1000;
    paid_until_us_ =
        std::max(paid_until_us_, now_us - 1'000'000) + bytes * 1'000'000 / bytes_a_second;
    return std::max<int64_t>(0, (paid_until_us_ - now_us) / 1000);
}

}  // namespace zn
