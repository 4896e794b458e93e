#include "codecs/mpeg4core/encoding/source_picture.h"

#include <algorithm>
#include <cstring>

namespace zn::mpeg4 {

namespace {

constexpr int whole_macroblocks(int size) { return (size + 15) / 16 * 16; }

}  // namespace

SourcePicture::SourcePicture(int width, int height)
    : width_(width),
      height_(height),
      samples_{{}, whole_macroblocks(width), whole_macroblocks(width) / 2} {
    if (width % 16 || height % 16)
        copy_.resize(whole_macroblocks(width) * whole_macroblocks(height) * 3 / 2);
}

void SourcePicture::take(const std::array<const uint8_t*, 3>& planes) {
    uint8_t* copy = copy_.data();
    for (int i = 0; i < 3; ++i) {
        const int width = i ? width_ / 2 : width_, height = i ? height_ / 2 : height_;
        samples_.planes[i] = copy_.empty() ? planes[i] : copy;
        if (!copy_.empty()) {
            const int stride = i ? samples_.chroma_stride : samples_.luma_stride;
            const int rows = whole_macroblocks(height_) / (i ? 2 : 1);
            for (int y = 0; y < rows; ++y, copy += stride) {
                const uint8_t* const row = planes[i] + std::min(y, height - 1) * width;
                std::memcpy(copy, row, width);
                std::memset(copy + width, row[width - 1], stride - width);
            }
        }
    }
}

}  // namespace zn::mpeg4
