// The sizes and the qualities of pictures, as the pages offer them.
#pragma once

#include <string>
#include <vector>

#include "common/types.h"

namespace zn {

// What a quality is for. Recordings and network streams have quality codes of their own.
enum class PictureUse : uint16_t { kRecording = 0x1000, kStream = 0x2000 };

// The bits of a size's code that tell the video standard, which is the same for all sizes of a
// recorder.
constexpr uint16_t kVideoStandard = 0xF00;
// The codes that the recorder's model has: qualities from the best on, sizes from the smallest on.
std::vector<uint16_t> quality_codes(PictureUse use);
std::vector<uint16_t> resolution_codes(uint16_t standard);

// The bits that say how good a quality is: 1 for the best.
constexpr uint16_t kStepBits = 0xF;
// The name of a quality, such as "High". It depends only on the step, so the code may be that of
// another recorder model. Empty for a code without a step.
std::u16string quality_text(uint16_t code);
std::u16string size_text(SIZE size);  // "704×480"

}  // namespace zn
