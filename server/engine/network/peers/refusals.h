// Makes guessing passwords slow. After some refusals, an address has only three places for its
// logins, and the others wait in line. Each login keeps its place for a while, whether its password
// is right or wrong, and even if the peer has hung up: otherwise somebody who guesses could open a
// hundred connections and wait on none.
//
// Also keeps the log from filling up when thousands of addresses guess.
//
// Programs of the recorder's own user do not come here: nobody can lock them out.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <string>

namespace zn {

// Any thread may call.
class Refusals {
 public:
    // Takes the next place, and tells in how many milliseconds it is free. None when the line is
    // too long to wait in. The login counts as refused until it is accepted.
    std::optional<int64_t> TakePlace(uint32_t address, int64_t now_ms);
    void Accept(uint32_t address);
    // Whether `text` may be logged as it is. Only a limited number of different texts is logged
    // each day. Instead of any other, the caller logs a general text that names no address.
    bool IsTold(const std::u16string& text, int64_t now_ms);

 private:
    struct Peer {
        int refusals = 0;
        int64_t last = 0;
        std::array<int64_t, 3> places_free = {};  // when each gets free
    };

    std::mutex lock_;  // guards the rest
    std::map<uint32_t, Peer> peers_;
    std::set<std::u16string> told_;
    int64_t day_began_ = 0;
};

}  // namespace zn
