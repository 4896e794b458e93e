// Uncompressed bitmaps: their description in memory and their files.
#pragma once

#include "common/types.h"
#include "platform/drawing/objects.h"

namespace zn {

using platform::BITMAPINFO;
using platform::HBITMAP;
using platform::HDC;

// Make a description of a bitmap. Up to 16 bits per pixel, it has room for a palette after the
// header: at 16 bits for 65,536 colours, because callers may write that many. The caller frees the
// description with free(). Null for sizes and bits that no bitmap has.
BITMAPINFO* CreateBitmapInfoStruct(int width, int height, int bits_per_pixel, int planes);
BITMAPINFO* CreateBitmapInfoStruct(HBITMAP bitmap);

// Return 1 when the whole file was written. Otherwise they return 0, and leave no part of it. `dc`
// is ignored where a bitmap is given, because the bitmap's pixels can be read without it.
int WriteBitmapFile(const char16_t* path, const BITMAPINFO* info, const void* pixels);
int WriteBitmapFile(const char16_t* path, const void* pixels, int width, int height,
                    int bits_per_pixel, int planes);
int WriteBitmapFile(const char16_t* path, const BITMAPINFO* info, HBITMAP bitmap, HDC dc);
int WriteBitmapFile(const char16_t* path, HBITMAP bitmap, HDC dc);
// Writes what the context shows in the rectangle.
int WriteBitmapFile(const char16_t* path, HDC dc, const RECT* rect);

}  // namespace zn
