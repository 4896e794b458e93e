// Keeps the last second of a stream's sound, since the stream's clock and the board's differ.
#pragma once

#include <array>
#include <cstdint>
#include <mutex>
#include <span>

#include "platform/board/board.h"

namespace platform::board {

class SoundRing {
 public:
    // Where one listener is in the ring.
    struct Cursor {
        uint64_t position = 0;
        bool flowing = false;
        // While the listener took the last `heard` samples, at least `spare` more were always left
        // in the ring. If that is too many, its sound is late, and `read` skips some.
        uint64_t heard = 0, spare = UINT64_MAX;
    };

    void write(std::span<const uint8_t> samples);
    // Leaves `samples` alone when too few have come; a late listener loses the oldest.
    void read(Cursor& cursor, std::span<uint8_t> samples) const;

 private:
    mutable std::mutex mutex_;  // guards both
    std::array<uint8_t, kBoardSoundRate> ring_;
    uint64_t written_ = 0;
};

}  // namespace platform::board
