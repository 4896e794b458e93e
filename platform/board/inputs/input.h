// One input of the board: what it shows and hears at this moment.
#pragma once

#include <memory>
#include <span>

#include "platform/board/picture.h"

namespace platform::board {

// No operation waits for a camera. One thread at a time calls an input, but is_awaited() may be
// called by any thread at any time.
class Input {
 public:
    virtual ~Input() = default;

    // The newest picture, stretched to the size; none without a signal.
    virtual Picture look(SIZE size) = 0;
    // The shape (width : height) of what it showed last.
    virtual SIZE scene() const { return {16, 9}; }
    // True while a missing picture does not mean a lost signal yet, as for a short while after the
    // start.
    virtual bool is_awaited() const { return false; }
    virtual bool has_shown() const { return true; }  // whether there ever was a picture
    // The caller has filled `samples` with silence. An input that has sound overwrites it.
    virtual void listen(std::span<uint8_t> /*samples*/) {}
};

}  // namespace platform::board
