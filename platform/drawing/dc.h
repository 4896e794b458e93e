// Device contexts: a place on a picture, and the state with which one draws there.
//
// Any thread may draw, without a screen. A device context serves one thread at a time; several may
// share a picture. Unless its comment says otherwise, a function that gets a null or deleted
// context does nothing and returns 0.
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
    // Called after each operation, on the drawing thread, with the part that may have changed. It
    // must only take note, because the picture's lock can be held.
    std::function<void(const RECT&)> drawn;
};

HDC make_dc(DcPlace place);
// The context draws into the bitmap that is selected into it, and nowhere until there is one.
// `like` changes nothing and may be null.
HDC CreateCompatibleDC(HDC like);
bool DeleteDC(HDC dc);

// Each returns the object that was selected before. For a handle of no object it returns null and
// changes nothing.
HPEN SelectObject(HDC dc, HPEN pen);
HBRUSH SelectObject(HDC dc, HBRUSH brush);
HFONT SelectObject(HDC dc, HFONT font);
HBITMAP SelectObject(HDC dc, HBITMAP bitmap);
HFONT current_font(HDC dc);

// A context begins with black lines and text, a white brush, an opaque white background and the
// default font. The setters return the previous value.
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

// Clipping, in logical coordinates. A later change of an origin doesn't move the part that is cut
// away.
void ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);
void IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
bool GetClipBox(HDC dc, RECT* box);  // false, and all zero, when nothing can be drawn
bool RectVisible(HDC dc, const RECT* rect);

// Saves the whole state of the context: the selected objects, colours, modes, origins, clipping and
// the position of MoveToEx. RestoreDC takes SaveDC's answer, or -1 for the last.
int SaveDC(HDC dc);
bool RestoreDC(HDC dc, int saved);

// Restores the state of a context at the end of a block.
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

// The size and resolution of a printer's page or, for all other contexts and for null, of the first
// screen.
constexpr int HORZRES = 8;
constexpr int VERTRES = 10;
constexpr int LOGPIXELSX = 88;
constexpr int LOGPIXELSY = 90;
constexpr int kScreenDotsPerInch = 96;
int GetDeviceCaps(HDC dc, int what);

// Draws by writing the pixels directly, as the video does. Under the picture's lock, `write` is
// called for each part of `rect` that is not clipped away: the part in logical coordinates, its top
// left pixel (a Pixel of picture.h), and the number of pixels from one row to the next.
using PixelWriter = std::function<void(const RECT& part, uint32_t* pixels, int stride)>;
void write_pixels(HDC dc, const RECT& rect, const PixelWriter& write);

// Runs `draw` under the picture's lock, so that nobody sees its work half done.
void draw_at_once(HDC dc, const std::function<void()>& draw);

// A copy of what the context shows in the rectangle, black where it has no picture.
std::shared_ptr<Picture> read_pixels(HDC dc, const RECT& rect);

}  // namespace platform
