// Opening a camera, device or clip, and saying why it cannot be opened.
#pragma once

#include <string>

#include "platform/board/inputs/source.h"
#include "platform/board/inputs/streams/libav.h"

namespace platform::board {

// Opens the source as `format`, which then has streams with known codecs. Returns an error below 0
// on failure. `interrupt` can end the opening, and is asked as long as `format` lives.
int open_source(const Source& source, const AVIOInterruptCB& interrupt,
                AvOwned<AVFormatContext>& format);

constexpr int kNoThread = AVERROR(EUSERS), kNoNameServer = FFERRTAG('D', 'N', 'S', '?'),
              kNoHost = FFERRTAG('H', 'O', 'S', 'T');

// What an error means to the camera's owner.
std::string reason_for(int error);

}  // namespace platform::board
