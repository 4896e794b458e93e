// Opening a camera, device or clip, and saying why it cannot be opened.
#pragma once

#include <string>

#include "platform/board/inputs/source.h"
#include "platform/board/inputs/streams/libav.h"

namespace platform::board {

// The error, or what `format` then gives: streams whose codecs are known. It takes as long as
// `interrupt` lets it, which is asked as long as `format` lives.
int open_source(const Source& source, const AVIOInterruptCB& interrupt,
                AvOwned<AVFormatContext>& format);

constexpr int kNoThread = AVERROR(EUSERS), kNoNameServer = FFERRTAG('D', 'N', 'S', '?'),
              kNoHost = FFERRTAG('H', 'O', 'S', 'T');

// What an error means to the camera's owner.
std::string reason_for(int error);

}  // namespace platform::board
