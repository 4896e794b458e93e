// A limit on how much is sent in a second.
#pragma once

#include <cstdint>

namespace zn {

// Each send is charged, and the sender sleeps for as long as it exceeds the rate. Unused time
// counts for at most one second, so that a quiet hour doesn't allow a burst.
class SendCap {
 public:
    void set(int units) { next_ = units > 0 ? units : kNone; }
    int in_force() const { return cap_; }

    // Called before each send. A cap that was newly set begins here.
    void begin_send(int64_t now_ms);
    // How long the sender of these bytes must sleep.
    int64_t charge(int64_t bytes, int64_t now_ms);

 private:
    static constexpr int kNone = -1;
    static constexpr int kNothingNew = -2;

    int cap_ = kNone;         // units of 1024 bits a second
    int next_ = kNothingNew;  // a newly set cap, which replaces cap_ at the next send
    int64_t paid_until_ns_ = 0;
};

}  // namespace zn
