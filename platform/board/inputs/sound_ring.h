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
        // Every 3 seconds, `read` checks whether the listener is late. Since the last check, the
        // listener has taken `heard` samples, and each time at least `spare` more were left in the
        // ring. If `spare` is more than 0.2 seconds of sound, `read` skips some.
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
