// Brightness, contrast and sharpness of the picture that somebody looks at closely.
#pragma once

#include "client/media/decoding/shared_bytes.h"
#include "common/types.h"
#include "media/records/formats.h"

namespace zn {

enum ImgAdjKind : uint32_t { kAdjBrightness = 1, kAdjContrast = 2, kAdjSharpness = 4 };

// Levels are -6 to 6; 0 changes nothing.
struct ImageAdjustments {
    int brightness = 0, contrast = 0, sharpness = 0;

    int* level(uint32_t kind);  // null for an unknown one
    int any() const { return brightness | contrast | sharpness; }
    // A changed copy of a planar 4:2:0 picture.
    SharedBytes applied_to(const std::vector<uint8_t>& picture, VIDDATFMT format) const;
};

}  // namespace zn
