#include "net/sockets/send_cap.h"

#include <algorithm>

namespace zn {
namespace {

constexpr int64_t kMillisecond = 1'000'000;
constexpr int64_t kSecond = 1000 * kMillisecond;

}  // namespace

void SendCap::begin_send(int64_t now_ms) {
    if (next_ == kNothingNew) return;
    cap_ = next_;
    next_ = kNothingNew;
    paid_until_ns_ = now_ms * kMillisecond;
}

int64_t SendCap::charge(int64_t bytes, int64_t now_ms) {
    if (cap_ <= 0 || bytes <= 0) return 0;
    const int64_t bytes_a_second = int64_t{cap_} * 128;
    const int64_t now = now_ms * kMillisecond;
    paid_until_ns_ = std::max(paid_until_ns_, now - kSecond) + bytes * kSecond / bytes_a_second;
    return std::max<int64_t>(0, (paid_until_ns_ - now) / kMillisecond);
}

}  // namespace zn
