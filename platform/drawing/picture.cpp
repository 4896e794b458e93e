#include "platform/drawing/picture.h"

#include <sys/mman.h>

#include <algorithm>

#include "platform/drawing/inside/files.h"
#include "platform/drawing/module/painter.h"

namespace platform {
namespace {

constexpr int64_t kMostPixels = 128 << 20;

// Fresh memory comes page by page, each with a fault; asking for all at once takes half the time.
void fetch_pages(const void* memory, size_t size) {
    constexpr uintptr_t kPage = 4096, kWorthACall = 256 * kPage;
    if (size < kWorthACall) return;
    const uintptr_t first = reinterpret_cast<uintptr_t>(memory) & ~(kPage - 1);
    madvise(reinterpret_cast<void*>(first), size, MADV_POPULATE_WRITE);
}

}  // namespace

Picture::Picture(int width, int height, Pixel fill) {
    if (width <= 0 || height <= 0 || int64_t{width} * height > kMostPixels) return;
    width_ = width;
    height_ = height;
    const size_t count = static_cast<size_t>(width) * height;
    pixels_.reserve(count);
    fetch_pages(pixels_.data(), count * sizeof(Pixel));
    pixels_.assign(count, fill);
}

void Picture::resize(int width, int height, Pixel fill) {
    const std::lock_guard guard(lock_);
    if (width == width_ && height == height_) return;
    Picture next(width, height, fill);
    for (int y = 0; y < std::min(height_, next.height_); ++y) {
        std::copy_n(row(y), std::min(width_, next.width_), next.row(y));
    }
    width_ = next.width_;
    height_ = next.height_;
    pixels_ = std::move(next.pixels_);
}

std::shared_ptr<Picture> Picture::copy(const RECT& part) const {
    const std::lock_guard guard(lock_);
    const RECT inside = intersection(part, bounds());
    auto result = std::make_shared<Picture>(width_of(inside), height_of(inside));
    for (int y = 0; y < result->height_; ++y) {
        std::copy_n(row(inside.top + y) + inside.left, result->width_, result->row(y));
    }
    return result;
}

DecodedImage decode_image(const void* bytes, size_t size, SIZE wanted) {
    if (!bytes || size == 0) return {};
    const PainterUse painter;
    if (!painter) return {};
    return painter->decode({static_cast<const char*>(bytes), size}, wanted);
}

DecodedImage decode_image_file(const char16_t* path) {
    const std::string bytes = whole_file(path);
    return decode_image(bytes.data(), bytes.size());
}

std::string encode_png(const Picture& picture) {
    const std::shared_ptr<Picture> still = picture.copy({0, 0, INT32_MAX, INT32_MAX});
    const PainterUse painter;
    return painter ? painter->encode_png(*still) : std::string();
}

}  // namespace platform
