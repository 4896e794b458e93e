// Images, loaded from files or made of pixels, and the ways to draw them.
//
// An opacity of 0 to 255 lets what is below shine through; any other value, by custom -1, draws the
// image as it is. Images are drawn at their size in pixels, whatever resolution their file names.
// Null arguments draw nothing. A null or empty part is the whole image.
#pragma once

#include "common/types.h"
#include "platform/drawing/objects.h"

namespace zn {

using platform::BITMAPINFO;
using platform::BITMAPINFOHEADER;
using platform::HBITMAP;
using platform::HDC;

// The caller's, until DestroyImg.
using HIMG = struct Image*;

// Starts what text and image files need; false when it cannot be had. It stays until the program
// ends, also after ReleaseDraw, since other threads may be drawing.
bool InitDraw();
void ReleaseDraw();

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

// Null on any failure.
HIMG LoadImg(const char16_t* path);
HIMG LoadImg(const void* file_bytes, int length);
HIMG LoadImg(const void* rgb24, int width, int height);  // padded rows, the lowest first
HIMG LoadOemImg(int id);                                 // a sign of the system's, kOem...
HIMG CloneImg(HIMG image, const RECT* part);             // the part must lie inside
HIMG CloneImg(HIMG image);
void DestroyImg(HIMG image);

int GetImgWidth(HIMG image);
int GetImgHeight(HIMG image);
int GetImgSize(HIMG image, int* width, int* height);

constexpr unsigned kImgHasAlpha = 0x02;
constexpr unsigned kImgRgb = 0x04;
constexpr unsigned kImgGrey = 0x10;
constexpr unsigned kImgReadOnly = 0x80;  // as it came from a file
unsigned GetImgFlag(HIMG image);
int IsImgFlag(HIMG image, unsigned bits);

// Every image is kept in the screen's form, so this is only a mark. CachedImg refuses an image that
// has it, and one of another resolution than the screen's.
int CachedImg(HIMG image);
int IsCachedImg(HIMG image);
void UncachedImg(HIMG image);

// The pixels as padded rows of 24 bits, the highest first; unlocking writes them back.
int LockImgData(HIMG image, Param* lock, uint8_t** pixels);
int UnlockImgData(HIMG image, Param lock);

// The pixels with their alpha, for the platform's own functions; null for no image.
const platform::Picture* GetImgPicture(HIMG image);

// Unscaled, at a point. With `from`, the part between that point and the image's far corner.
void DrawImage(HDC dc, const POINT* at, HIMG image, int opacity = -1);
void DrawImage(HDC dc, const POINT* at, HIMG image, const POINT* from, int opacity);
void DrawImage(HDC dc, const POINT* at, HIMG image, const RECT* part, int opacity);
// Stretched into a rectangle.
void DrawImage(HDC dc, const RECT* target, HIMG image, int opacity = -1);
void DrawImage(HDC dc, const RECT* target, HIMG image, const POINT* from, int opacity);
void DrawImage(HDC dc, const RECT* target, HIMG image, const RECT* part, int opacity);
// Turned against the clock about its middle, which is put on the point.
void DrawAngleImage(HDC dc, const POINT* centre, HIMG image, int degrees, int opacity);
void DrawAngleImage(HDC dc, const POINT* centre, HIMG image, const RECT* part, int degrees,
                    int opacity);
// Tiled from the target's top left corner.
void DrawPattern(HDC dc, const RECT* target, HIMG image, int opacity = -1);
void DrawPattern(HDC dc, const RECT* target, HIMG image, const RECT* part, int opacity);

// Bitmaps from and to pixel data. "Rgb24" is padded rows of blue, green, red, the lowest first.
int Fill_Rgb24_BitmapInfoHeader(BITMAPINFOHEADER* header, int width, int height);
int Fill_Rgb24_BitmapInfo(BITMAPINFO* info, int width, int height);
HBITMAP CreateBitmapHandle(HDC dc, const void* pixels, const BITMAPINFO* info);
HBITMAP CreateBitmapHandle(HDC dc, const void* rgb24, int width, int height);
int GetRgb24FromBitmapHandle(HDC dc, HBITMAP bitmap, const BITMAPINFO* info, void* pixels);

}  // namespace zn
