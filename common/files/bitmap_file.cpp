#include "common/files/bitmap_file.h"

#include <stdlib.h>

#include <memory>
#include <vector>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/drawing/classes/cdc.h"

namespace zn {
namespace {

#pragma pack(push, 1)
struct FileHeader {
    char mark[2];
    uint32_t file_size;
    uint16_t reserved[2];
    uint32_t pixels_offset;
};
#pragma pack(pop)
static_assert(sizeof(FileHeader) == 14);

using OwnedInfo = std::unique_ptr<BITMAPINFO, void (*)(void*)>;

}  // namespace

BITMAPINFO* CreateBitmapInfoStruct(int width, int height, int bits_per_pixel, int planes) {
    const int64_t bits = int64_t{bits_per_pixel} * planes;
    const bool has_palette = bits == 1 || bits == 4 || bits == 8 || bits == 16;
    if (!has_palette && bits != 24 && bits != 32) return nullptr;
    int64_t size;
    const int64_t row = (width * bits + 31) / 32 * 4;
    if (width <= 0 || __builtin_mul_overflow(row, std::abs(int64_t{height}), &size)) return nullptr;
    if (size > INT32_MAX) return nullptr;

    const uint32_t colours = has_palette ? 1u << bits : 0;
    void* memory = calloc(1, sizeof(BITMAPINFO) + colours * sizeof(platform::RGBQUAD));
    auto* info = static_cast<BITMAPINFO*>(memory);
    if (!info) return nullptr;
    info->bmiHeader.biSize = sizeof(info->bmiHeader);
    info->bmiHeader.biWidth = width;
    info->bmiHeader.biHeight = height;
    info->bmiHeader.biPlanes = planes;
    info->bmiHeader.biBitCount = bits_per_pixel;
    info->bmiHeader.biSizeImage = size;
    info->bmiHeader.biClrUsed = colours;
    return info;
}

BITMAPINFO* CreateBitmapInfoStruct(HBITMAP bitmap) {
    platform::BITMAP sizes;
    if (!GetObject(bitmap, &sizes)) return nullptr;
    return CreateBitmapInfoStruct(sizes.bmWidth, sizes.bmHeight, sizes.bmBitsPixel, sizes.bmPlanes);
}

int WriteBitmapFile(const char16_t* path, const BITMAPINFO* info, const void* pixels) {
    FileIO file;
    if (!info || !pixels || !file.Open(path, kFileRead | kFileWrite | kFileCreateAlways)) return 0;
    const auto& header = info->bmiHeader;
    const uint32_t description = header.biSize + header.biClrUsed * sizeof(platform::RGBQUAD);
    const uint32_t offset = sizeof(FileHeader) + description;
    const FileHeader start{{'B', 'M'}, offset + header.biSizeImage, {}, offset};
    if (file.Write(&start, sizeof start) == sizeof start &&
        file.Write(info, description) == description &&
        file.Write(pixels, header.biSizeImage) == header.biSizeImage) {
        return 1;
    }
    file.Close();
    fs_del_file(path);
    return 0;
}

int WriteBitmapFile(const char16_t* path, const void* pixels, int width, int height,
                    int bits_per_pixel, int planes) {
    const OwnedInfo info(CreateBitmapInfoStruct(width, height, bits_per_pixel, planes), free);
    return WriteBitmapFile(path, info.get(), pixels);
}

int WriteBitmapFile(const char16_t* path, const BITMAPINFO* info, HBITMAP bitmap, HDC) {
    if (!info) return 0;
    // Makes its own description, because the caller's may lack the size of the pixels.
    const auto& given = info->bmiHeader;
    const OwnedInfo whole(
        CreateBitmapInfoStruct(given.biWidth, given.biHeight, given.biBitCount, given.biPlanes),
        free);
    if (!whole) return 0;
    std::vector<uint8_t> pixels(whole->bmiHeader.biSizeImage);
    return GetDIBits(bitmap, whole.get(), pixels.data()) > 0 &&
           WriteBitmapFile(path, whole.get(), pixels.data());
}

int WriteBitmapFile(const char16_t* path, HBITMAP bitmap, HDC dc) {
    return WriteBitmapFile(path, OwnedInfo(CreateBitmapInfoStruct(bitmap), free).get(), bitmap, dc);
}

int WriteBitmapFile(const char16_t* path, HDC dc, const RECT* rect) {
    platform::CBitmap bitmap;
    platform::CDC memory;
    if (!path || !rect ||
        !bitmap.CreateCompatibleBitmap(nullptr, width_of(*rect), height_of(*rect)))
        return 0;
    memory.CreateCompatibleDC(nullptr);
    memory.SelectObject(&bitmap);
    return BitBlt(memory, 0, 0, width_of(*rect), height_of(*rect), dc, rect->left, rect->top) &&
           WriteBitmapFile(path, bitmap, dc);
}

}  // namespace zn
