// Icons and cursors, which are the same thing, and the symbols of the suite's icon font.
#pragma once

#include "platform/drawing/objects.h"

namespace platform {

using HICON = struct IconNumber*;
using HCURSOR = HICON;

constexpr int IDC_ARROW = 32512;
constexpr int IDC_IBEAM = 32513;
constexpr int IDC_WAIT = 32514;
constexpr int IDC_CROSS = 32515;
constexpr int IDC_SIZENWSE = 32642;
constexpr int IDC_SIZENESW = 32643;
constexpr int IDC_SIZEWE = 32644;
constexpr int IDC_SIZENS = 32645;
constexpr int IDC_SIZEALL = 32646;
constexpr int IDC_NO = 32648;
constexpr int IDC_HAND = 32649;

struct IconInfo {
    std::shared_ptr<const Picture> picture;  // null for a cursor of the system
    POINT hot_spot{};                        // of an icon: its middle
    int system_cursor = 0;                   // one of IDC_*
};

// Always the same handle for an id; null for an id that is not listed.
HCURSOR LoadCursor(int id);
// An icon or cursor file, or any image; a size of 0 means its own.
HICON load_icon_file(const char16_t* path, int width = 0, int height = 0);
// A symbol by its name, such as "folder".
HICON symbol_icon(const char16_t* name, int size, COLORREF colour);
bool DestroyIcon(HICON icon);
bool GetIconInfo(HICON icon, IconInfo* info);

void draw_icon(HDC dc, POINT at, HICON icon);
// Draws the symbol in the middle of the rectangle.
void draw_symbol(HDC dc, const RECT& rect, const char16_t* name, int size, COLORREF colour);

}  // namespace platform
