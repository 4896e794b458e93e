// Bitmaps, and their pixels in the padded rows that files and frames have.

#include <algorithm>

#include "platform/drawing/inside/context.h"

namespace platform {
namespace {

HBITMAP bitmap_of(int width, int height) {
    auto bitmap = std::make_shared<Bitmap>();
    bitmap->picture = std::make_shared<Picture>(width, height);
    if (bitmap->picture->width() == 0) return nullptr;
    return static_cast<HBITMAP>(add_handle(std::move(bitmap)));
}

// Where the rows of uncompressed bits lie: the lowest first, unless the height is negative.
struct Rows {
    explicit Rows(const BITMAPINFOHEADER& header)
        : width(header.biWidth),
          height(std::abs(std::max(header.biHeight, -INT32_MAX))),
          bits(header.biCompression == 0 ? header.biBitCount : 0),
          upward(header.biHeight > 0) {}

    size_t size() const { return (static_cast<size_t>(width) * bits + 31) / 32 * 4; }
    size_t offset(int y) const { return size() * (upward ? height - 1 - y : y); }
    bool has_colours() const { return bits == 24 || bits == 32; }

    int width, height, bits;
    bool upward;
};

void read_colours(const uint8_t* from, int step, Pixel* to, int width) {
    for (int x = 0; x < width; ++x, from += step) {
        to[x] = kOpaque | from[2] << 16 | from[1] << 8 | from[0];
    }
}

void read_indexes(const uint8_t* from, int bits, const BITMAPINFO& info, Pixel* to, int width) {
    const auto* palette = reinterpret_cast<const uint8_t*>(&info) + info.bmiHeader.biSize;
    const uint32_t colours = info.bmiHeader.biClrUsed ? info.bmiHeader.biClrUsed : 1u << bits;
    for (int x = 0; x < width; ++x) {
        const int bit = x * bits;
        const uint32_t index = from[bit / 8] >> (8 - bits - bit % 8) & ((1u << bits) - 1);
        if (index < colours) read_colours(palette + index * sizeof(RGBQUAD), 0, to + x, 1);
    }
}

}  // namespace

HBITMAP CreateCompatibleBitmap(HDC, int width, int height) { return bitmap_of(width, height); }

HBITMAP CreateDIBitmap(const BITMAPINFO* info, const void* bits) {
    if (!info || !bits) return nullptr;
    const Rows rows(info->bmiHeader);
    if (!rows.has_colours() && rows.bits != 1 && rows.bits != 4 && rows.bits != 8) return nullptr;
    const HBITMAP bitmap = bitmap_of(rows.width, rows.height);
    const std::shared_ptr<Picture> picture = bitmap_picture(bitmap);
    for (int y = 0; picture && y < rows.height; ++y) {
        const uint8_t* from = static_cast<const uint8_t*>(bits) + rows.offset(y);
        if (rows.has_colours()) {
            read_colours(from, rows.bits / 8, picture->row(y), rows.width);
        } else {
            read_indexes(from, rows.bits, *info, picture->row(y), rows.width);
        }
    }
    return bitmap;
}

int GetDIBits(HBITMAP bitmap, const BITMAPINFO* info, void* bits) {
    const std::shared_ptr<Picture> picture = bitmap_picture(bitmap);
    if (!picture || !info || !bits) return 0;
    const Rows rows(info->bmiHeader);
    if (!rows.has_colours() || rows.width <= 0) return 0;
    const std::lock_guard guard(picture->lock());
    const int width = std::min(rows.width, picture->width());
    for (int y = 0; y < rows.height; ++y) {
        uint8_t* to = static_cast<uint8_t*>(bits) + rows.offset(y);
        std::fill_n(to, rows.size(), 0);
        if (y >= picture->height()) continue;
        for (int x = 0; x < width; ++x, to += rows.bits / 8) {
            const Pixel pixel = picture->row(y)[x];
            to[0] = pixel, to[1] = pixel >> 8, to[2] = pixel >> 16;
        }
    }
    return std::min(rows.height, picture->height());
}

bool GetObject(HBITMAP bitmap, BITMAP* description) {
    const std::shared_ptr<Picture> picture = bitmap_picture(bitmap);
    if (picture) *description = {picture->width(), picture->height(), 1, 32};
    return picture != nullptr;
}

std::shared_ptr<Picture> bitmap_picture(HBITMAP handle) {
    const auto bitmap = find_object<Bitmap>(handle);
    return bitmap ? bitmap->picture : nullptr;
}

}  // namespace platform
