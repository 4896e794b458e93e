// Makes a codec from the plug-in that implements a type. Any thread may ask.
#pragma once

#include "media/base/codec.h"

namespace zn {

// Make a new object, which the caller deletes. The folder ("codec", "deint") is searched only when
// no earlier call has found a plug-in for the type. Null when there is none.
Decoder* znafLoadDecoder(const char16_t* folder, const ZNGUID* type);
Encoder* znafLoadEncoder(const char16_t* folder, const ZNGUID* type);
DeintFilter* znafLoadDeintFilter(const char16_t* folder, const ZNGUID* type);

}  // namespace zn
