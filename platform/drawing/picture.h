// Pixels in memory: what windows, bitmaps, images and printed pages consist of.
#pragma once

#include <cstddef>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "platform/geometry.h"

namespace platform {

// 0xAARRGGBB, in memory blue first, with the colours already multiplied by alpha. Windows, bitmaps
// and printed pages are opaque: alpha 0xFF.
using Pixel = uint32_t;
constexpr Pixel kOpaque = 0xFF000000;

constexpr Pixel pixel_of(COLORREF c) {
    return kOpaque | (c & 0xFF) << 16 | (c & 0xFF00) | (c >> 16 & 0xFF);
}
constexpr COLORREF colour_of(Pixel p) { return pixel_of(p) & ~kOpaque; }

// Rows from the top, without a gap between them.
class Picture {
 public:
    // The picture has no pixels when a side is not positive or the whole is too large.
    Picture(int width, int height, Pixel fill = kOpaque);

    // Keeps the part that both sizes share; what is new is `fill`. Takes the lock.
    void resize(int width, int height, Pixel fill = kOpaque);

    // Guards size and pixels of a picture that threads share; all drawing takes it. Its holder may
    // draw, but must wait for nobody.
    std::recursive_mutex& lock() const { return lock_; }

    int width() const { return width_; }
    int height() const { return height_; }
    RECT bounds() const { return {0, 0, width_, height_}; }
    Pixel* row(int y) { return pixels_.data() + static_cast<size_t>(y) * width_; }
    const Pixel* row(int y) const { return pixels_.data() + static_cast<size_t>(y) * width_; }

    // A copy of the part, as far as it lies inside. Takes the lock.
    std::shared_ptr<Picture> copy(const RECT& part) const;

 private:
    mutable std::recursive_mutex lock_;
    int width_ = 0, height_ = 0;
    std::vector<Pixel> pixels_;
};

// What an image file holds.
struct DecodedImage {
    std::shared_ptr<Picture> picture;  // null when the bytes are no image
    bool has_alpha = false;
    bool grey = false;
    SIZE dots_per_inch{};
};

// Reads PNG, JPEG, BMP, GIF or ICO. If the file holds several pictures, this returns the one whose
// size is nearest to `wanted`, or without `wanted` the first.
DecodedImage decode_image(const void* bytes, size_t size, SIZE wanted = {});
DecodedImage decode_image_file(const char16_t* path);

// The bytes of a PNG file; none on failure. Takes the lock.
std::string encode_png(const Picture& picture);

}  // namespace platform
