// Finds decoders, of pictures and of sound, in "codec" of the working folder.
#pragma once

#include <memory>

#include "media/base/codec.h"

namespace zn {

// Keeps the decoder if it is of that codec, and replaces it if not. False, and no decoder, when
// none is found.
bool ensure_decoder(std::unique_ptr<Decoder>& decoder, const ZNGUID& codec);

}  // namespace zn
