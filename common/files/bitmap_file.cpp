#include "common/files/bitmap_file.h"

#include <stdlib.h>

#include <memory>

#include "common/files/file_io.h"
#include "common/files/fs.h"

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

}  // namespace

BITMAPINFO* CreateBitmapInfoStruct(int width, int height, int bits_per_pixel, int planes) {
    const int64_t bits = int64_t{bits_per_pixel} * planes;
    uint32_t palette = 0;
    switch (bits) {
        case 1:
        case 4:
        case 8:
        case 16:
            palette = 1u << bits;
            break;
        case 24:
        case 32:
            break;
        default:
            return nullptr;
    }
    int64_t size;
    const int64_t row = (width * bits + 31) / 32 * 4;
    if (width <= 0 || __builtin_mul_overflow(row, std::abs(int64_t{height}), &size)) return nullptr;
    if (size > INT32_MAX) return nullptr;

    const size_t colours = palette ? palette : bits == 32;
    void* memory = calloc(1, sizeof(BITMAPINFO) + colours * sizeof(platform::RGBQUAD));
    auto* info = static_cast<BITMAPINFO*>(memory);
    if (!info) return nullptr;
    info->bmiHeader.biSize = sizeof(info->bmiHeader);
    info->bmiHeader.biWidth = width;
    info->bmiHeader.biHeight = height;
    info->bmiHeader.biPlanes = planes;
    info->bmiHeader.biBitCount = bits_per_pixel;
    info->bmiHeader.biSizeImage = size;
    info->bmiHeader.biClrUsed = palette;
    return info;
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
    const std::unique_ptr<BITMAPINFO, void (*)(void*)> info(
        CreateBitmapInfoStruct(width, height, bits_per_pixel, planes), free);
    return WriteBitmapFile(path, info.get(), pixels);
}

}  // namespace zn
