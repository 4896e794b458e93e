// Images, loaded from files or made of pixels, and the ways to draw them.
//
// With an opacity of 0 to 255 an image is drawn transparently; with any other value, usually -1, as
// it is. Images are drawn at their size in pixels, whatever resolution their file gives. Functions
// draw nothing when an argument is null, but a null `from` and a null or empty `part` mean the
// whole image.
#pragma once

#include "common/types.h"
#include "platform/drawing/objects.h"

namespace zn {

using platform::BITMAPINFO;
using platform::BITMAPINFOHEADER;
using platform::HBITMAP;
using platform::HDC;

// The caller frees it with DestroyImg.
using HIMG = struct Image*;

// Null on any failure.
HIMG LoadImg(const char16_t* path);
HIMG LoadImg(const void* file_bytes, int length);
HIMG LoadImg(const void* rgb24, int width, int height);  // rows as "Rgb24" has them, see below
void DestroyImg(HIMG image);

int GetImgWidth(HIMG image);
int GetImgHeight(HIMG image);
int GetImgSize(HIMG image, int* width, int* height);

constexpr unsigned kImgHasAlpha = 0x02;
constexpr unsigned kImgRgb = 0x04;
constexpr unsigned kImgGrey = 0x10;
constexpr unsigned kImgReadOnly = 0x80;  // it came from a file
unsigned GetImgFlag(HIMG image);
int IsImgFlag(HIMG image, unsigned bits);

// The pixels with their alpha, for functions of platform/. Null without an image.
const platform::Picture* GetImgPicture(HIMG image);

// Draw the image unscaled at a point. With `from`, they draw only what lies right of and below that
// point of the image.
void DrawImage(HDC dc, const POINT* at, HIMG image, int opacity = -1);
void DrawImage(HDC dc, const POINT* at, HIMG image, const POINT* from, int opacity);
void DrawImage(HDC dc, const POINT* at, HIMG image, const RECT* part, int opacity);
// Stretch the image into a rectangle.
void DrawImage(HDC dc, const RECT* target, HIMG image, int opacity = -1);
void DrawImage(HDC dc, const RECT* target, HIMG image, const POINT* from, int opacity);
void DrawImage(HDC dc, const RECT* target, HIMG image, const RECT* part, int opacity);
// Turn the image counterclockwise about its middle, which is put on `centre`.
void DrawAngleImage(HDC dc, const POINT* centre, HIMG image, int degrees, int opacity);
void DrawAngleImage(HDC dc, const POINT* centre, HIMG image, const RECT* part, int degrees,
                    int opacity);
// Tile the image from the target's top left corner.
void DrawPattern(HDC dc, const RECT* target, HIMG image, int opacity = -1);
void DrawPattern(HDC dc, const RECT* target, HIMG image, const RECT* part, int opacity);

// Bitmaps from and to pixel data. "Rgb24" has 3 bytes for each pixel: blue, green, red. Its rows
// are padded to a multiple of 4 bytes, and the bottom row comes first.
int Fill_Rgb24_BitmapInfoHeader(BITMAPINFOHEADER* header, int width, int height);
int Fill_Rgb24_BitmapInfo(BITMAPINFO* info, int width, int height);

// ---- Only for programs outside the suite
HIMG CloneImg(HIMG image, const RECT* part);  // `part` must lie inside
HIMG CloneImg(HIMG image);
HBITMAP CreateBitmapHandle(HDC dc, const void* pixels, const BITMAPINFO* info);
HBITMAP CreateBitmapHandle(HDC dc, const void* rgb24, int width, int height);
int GetRgb24FromBitmapHandle(HDC dc, HBITMAP bitmap, const BITMAPINFO* info, void* pixels);

// Symbols of the system.
constexpr int kOemCombo = 32738;
constexpr int kOemRestore = 32747;
constexpr int kOemMaximise = 32748;
constexpr int kOemMinimise = 32749;
constexpr int kOemLeftArrow = 32750;
constexpr int kOemRightArrow = 32751;
constexpr int kOemDownArrow = 32752;
constexpr int kOemUpArrow = 32753;
constexpr int kOemClose = 32754;
constexpr int kOemCheck = 32760;
HIMG LoadOemImg(int id);

// Loads the module that draws text and reads image files; false when that fails. The module stays
// loaded until the program ends, also after ReleaseDraw, because other threads may be drawing.
bool InitDraw();
void ReleaseDraw();

// "Cached" is only a mark, because every image is kept in the screen's format. CachedImg refuses an
// image that has the mark, and one whose resolution isn't the screen's.
int CachedImg(HIMG image);
int IsCachedImg(HIMG image);
void UncachedImg(HIMG image);

// LockImgData gives 24 bits for each pixel, in rows padded to a multiple of 4 bytes, the top row
// first. UnlockImgData writes them back; the image then has no alpha.
int LockImgData(HIMG image, Param* lock, uint8_t** pixels);
int UnlockImgData(HIMG image, Param lock);

}  // namespace zn
