// Pictures onto pictures: copied, stretched, tiled, turned. An opacity of 0 to 255 lets what is
// below shine through; any other value draws the picture as it is.
#pragma once

#include "platform/drawing/objects.h"

namespace platform {

// The only operation that there is. The argument tells the reader that the pixels are copied.
enum RasterOperation : uint32_t { SRCCOPY = 0x00CC0020 };

// Source and target may be the same picture, and overlap.
bool BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int source_x, int source_y,
            RasterOperation = SRCCOPY);
bool StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int source_x, int source_y,
                int source_width, int source_height, RasterOperation = SRCCOPY);
// Leaves out the pixels of colour `key`. Draws nothing, and returns false, when the source
// rectangle reaches beyond the source's picture.
bool TransparentBlt(HDC dc, int x, int y, int width, int height, HDC source, int source_x,
                    int source_y, int source_width, int source_height, COLORREF key);
// Draws the whole image that `info` describes, read as by CreateDIBitmap, into the target.
bool StretchDIBits(HDC dc, const RECT& target, const void* bits, const BITMAPINFO* info);

// The functions below heed the picture's alpha. Nobody may change the picture meanwhile.
void draw_picture(HDC dc, const RECT& target, const Picture& picture, const RECT& part,
                  int opacity = -1);
// Draws a picture that has a sign in its middle: its edge is stretched to the cell, while the sign
// keeps its proportions.
void draw_plate(HDC dc, const RECT& cell, const Picture& plate);
// Repeats the part over the target, beginning at the top left corner.
void tile_picture(HDC dc, const RECT& target, const Picture& picture, const RECT& part,
                  int opacity = -1);

struct Parallelogram {
    struct Corner {
        float x, y;
    } top_left, top_right, bottom_left;
};
void draw_turned_picture(HDC dc, const Parallelogram& target, const Picture& picture,
                         const RECT& part, int opacity = -1);

}  // namespace platform
