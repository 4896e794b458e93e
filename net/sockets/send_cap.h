// What a line may carry.
#pragma once

#include <cstdint>

namespace zn {

// Every send is charged; the sender sleeps off what exceeds the rate. What was not used is good for
// one second, so a quiet hour earns no burst.
class SendCap {
 public:
    void set(int units) { next_ = units > 0 ? units : kNone; }
    int in_force() const { return cap_; }

    // A new cap begins with the first send after it was set.
    void begin_send(int64_t now_ms);
    // How long the sender of these bytes must sleep.
    int64_t charge(int64_t bytes, int64_t now_ms);

 private:
    static constexpr int kNone = -1;
    static constexpr int kNothingNew = -2;

    int cap_ = kNone;         // units of 1024 bits a second
    int next_ = kNothingNew;  // the cap to begin with the next send
    int64_t paid_until_ns_ = 0;
};

}  // namespace zn
