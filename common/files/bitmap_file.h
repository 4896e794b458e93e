// Uncompressed bitmaps: their description in memory and their files.
#pragma once

#include "common/types.h"
#include "platform/drawing/objects.h"

namespace zn {

using platform::BITMAPINFO;
using platform::HBITMAP;
using platform::HDC;

// Room for the palette follows the header, at 16 bits for 65,536 colours: callers may write them
// there. free() gives it back. Null for sizes and bits that no bitmap has.
BITMAPINFO* CreateBitmapInfoStruct(int width, int height, int bits_per_pixel, int planes);
BITMAPINFO* CreateBitmapInfoStruct(HBITMAP bitmap);

// 1 when the whole file was written. Otherwise 0, and there is none. Beside a bitmap the context is
// ignored, for the pixels can be read without one.
int WriteBitmapFile(const char16_t* path, const BITMAPINFO* info, const void* pixels);
int WriteBitmapFile(const char16_t* path, const void* pixels, int width, int height,
                    int bits_per_pixel, int planes);
int WriteBitmapFile(const char16_t* path, const BITMAPINFO* info, HBITMAP bitmap, HDC dc);
int WriteBitmapFile(const char16_t* path, HBITMAP bitmap, HDC dc);
// What the context shows in the rectangle.
int WriteBitmapFile(const char16_t* path, HDC dc, const RECT* rect);

}  // namespace zn
