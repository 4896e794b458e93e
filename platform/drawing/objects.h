// What device contexts draw with: pens, brushes, fonts and bitmaps; and polygons for hit tests.
//
// Handles are numbers that any thread may use. Functions refuse a handle that is null or deleted. A
// device context can still draw with an object that was deleted after it was selected.
#pragma once

#include <memory>

#include "platform/types.h"

namespace platform {

class Picture;

using HDC = struct DcNumber*;
using HPEN = struct PenNumber*;
using HBRUSH = struct BrushNumber*;
using HFONT = struct FontNumber*;
using HBITMAP = struct BitmapNumber*;
using HRGN = struct RegionNumber*;

// Deletes any of the objects below, except those that the platform keeps for all (stock and system
// ones).
bool DeleteObject(void* object);

constexpr int PS_SOLID = 0;
constexpr int PS_NULL = 5;
struct LOGPEN {
    int style, width;
    COLORREF colour;
};
HPEN CreatePen(int style, int width, COLORREF colour);
HPEN null_pen();
bool GetObject(HPEN pen, LOGPEN* description);

HBRUSH CreateSolidBrush(COLORREF colour);
HBRUSH GetSysColorBrush(int index);
HBRUSH null_brush();
COLORREF brush_colour(HBRUSH brush);  // CLR_INVALID when it paints nothing

constexpr int LF_FACESIZE = 32;
constexpr int FW_NORMAL = 400;
constexpr int FW_MEDIUM = 500;
constexpr int FW_BOLD = 700;
constexpr uint8_t DEFAULT_CHARSET = 1;
struct LOGFONTW {
    int32_t lfHeight;  // negative: of the characters; positive: of the line; 0: as default_font()
    int32_t lfWidth;   // of an average character; 0: as the face has it
    int32_t lfWeight;
    uint8_t lfItalic, lfUnderline, lfStrikeOut, lfCharSet;
    char16_t lfFaceName[LF_FACESIZE];  // a face that is not installed, and "Arial", becomes Inter
};
HFONT CreateFontIndirectW(const LOGFONTW* description);
HFONT create_font(const char16_t* face, int pixels, int weight = FW_NORMAL);
HFONT default_font();  // Inter 13
bool GetObject(HFONT font, LOGFONTW* description);

// Makes the faces of a font file known to this program, for as long as it runs. Returns the number
// of families in it, 0 when it is no font file.
int add_font_file(const char16_t* path);

struct BITMAP {
    int32_t bmWidth, bmHeight;
    uint16_t bmPlanes, bmBitsPixel;
};
// A black bitmap. Null when a side is not positive or the whole is too large.
HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);
// Makes a bitmap from uncompressed pixels of 1, 4, 8, 24 or 32 bits each.
HBITMAP CreateDIBitmap(const BITMAPINFO* info, const void* bits);
// Writes rows of pixels as `info` describes them, with 24 or 32 bits for each pixel. Returns how
// many of the rows come from the bitmap, 0 on failure.
int GetDIBits(HBITMAP bitmap, const BITMAPINFO* info, void* bits);
bool GetObject(HBITMAP bitmap, BITMAP* description);
std::shared_ptr<Picture> bitmap_picture(HBITMAP bitmap);

// Inside is what the outline winds around; right and bottom edges lie outside.
HRGN CreatePolygonRgn(const POINT* points, int count);
bool PtInRegion(HRGN region, int x, int y);
bool GetRgnBox(HRGN region, RECT* box);

}  // namespace platform
