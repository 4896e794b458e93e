// Makes guessing passwords slow: after some refusals, an address gets the next ones later. A right
// password never waits, for behind a tunnel all consoles have one address. And it leaves the log
// its room when thousands of addresses guess.
#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <set>

namespace zn {

class Refusals {
 public:
    // Counts one, and tells by how many milliseconds it is to be answered later. Any thread.
    int64_t Count(uint32_t address, int64_t now_ms);
    // Whether the log names it. From the hundredth address of a day on, they are only counted.
    bool IsNamed(uint32_t address, int64_t now_ms);

 private:
    struct Peer {
        int refusals = 0;
        int64_t last = 0;
    };

    std::mutex lock_;  // guards the rest
    std::map<uint32_t, Peer> peers_;
    std::set<uint32_t> named_;
    int64_t day_began_ = 0;
};

}  // namespace zn
