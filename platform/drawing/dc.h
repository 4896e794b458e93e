// Device contexts: a place on a picture, and the state with which one draws there.
//
// Any thread may draw, without a screen. A device context serves one thread at a time; several may
// share a picture. Whatever gets a null or deleted context does nothing and answers 0.
#pragma once

#include <functional>

#include "platform/drawing/area.h"
#include "platform/drawing/objects.h"

namespace platform {

// Where a context draws, all in the picture's coordinates.
struct DcPlace {
    std::shared_ptr<Picture> picture;
    POINT origin{};  // the context's (0, 0)
    Area clip;       // nothing outside is ever touched
    // Told after each operation, on the drawing thread, what may have changed. The picture's lock
    // can be held: it must only take note.
    std::function<void(const RECT&)> drawn;
};

HDC make_dc(DcPlace place);
// Draws into the bitmap that is selected into it, and nowhere before.
HDC CreateCompatibleDC(HDC like);
bool DeleteDC(HDC dc);

// Each answers what was selected before; null, and nothing changes, for no object.
HPEN SelectObject(HDC dc, HPEN pen);
HBRUSH SelectObject(HDC dc, HBRUSH brush);
HFONT SelectObject(HDC dc, HFONT font);
HBITMAP SelectObject(HDC dc, HBITMAP bitmap);
HFONT current_font(HDC dc);

// A context begins with black lines and text, a white brush, an opaque white background and the
// default font. The setters answer the value before.
constexpr int TRANSPARENT = 1;
constexpr int OPAQUE = 2;
COLORREF SetTextColor(HDC dc, COLORREF colour);
COLORREF GetTextColor(HDC dc);
COLORREF SetBkColor(HDC dc, COLORREF colour);
int SetBkMode(HDC dc, int mode);

// How lines and the inside of Rectangle combine with what is there.
constexpr int R2_NOT = 6;
constexpr int R2_MASKPEN = 9;
constexpr int R2_COPYPEN = 13;
int SetROP2(HDC dc, int mode);

// The logical point `window origin` lies at the device point `viewport origin`.
POINT SetWindowOrg(HDC dc, POINT origin);
POINT SetViewportOrg(HDC dc, POINT origin);
POINT GetViewportOrg(HDC dc);

// Clipping, in logical coordinates. What is cut away stays where it is when an origin changes.
void ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);
void IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
bool GetClipBox(HDC dc, RECT* box);  // false, and all zero, when nothing can be drawn
bool RectVisible(HDC dc, const RECT* rect);

// Keeps objects, colours, origins and clipping. RestoreDC takes SaveDC's answer, or -1 for the
// last.
int SaveDC(HDC dc);
bool RestoreDC(HDC dc, int saved);

// Gives a context back as it was found.
class SavedDc {
 public:
    explicit SavedDc(HDC dc) : dc_(dc), saved_(SaveDC(dc)) {}
    ~SavedDc() { RestoreDC(dc_, saved_); }
    SavedDc(const SavedDc&) = delete;
    SavedDc& operator=(const SavedDc&) = delete;

 private:
    HDC dc_;
    int saved_;
};

// Of a printer its page; of all others the first screen.
constexpr int HORZRES = 8;
constexpr int VERTRES = 10;
constexpr int LOGPIXELSX = 88;
constexpr int LOGPIXELSY = 90;
constexpr int kScreenDotsPerInch = 96;
int GetDeviceCaps(HDC dc, int what);

// For those who make pixels themselves, as the video does. Under the picture's lock, `write` is
// called for each part of `rect` that is not clipped away: the part in logical coordinates, its
// top left pixel (a Pixel of picture.h), and the number of pixels from one row to the next.
using PixelWriter = std::function<void(const RECT& part, uint32_t* pixels, int stride)>;
void write_pixels(HDC dc, const RECT& rect, const PixelWriter& write);

// Runs `draw` under the picture's lock, so that nobody sees its work half done.
void draw_at_once(HDC dc, const std::function<void()>& draw);

// A copy of what the context shows in the rectangle, black where it has no picture.
std::shared_ptr<Picture> read_pixels(HDC dc, const RECT& rect);

}  // namespace platform
