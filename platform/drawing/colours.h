// Colours, and the system colours by their usual numbers, in the suite's look.
#pragma once

#include "platform/types.h"
#include "skin/colours.h"  // made of skin/colours.txt when the build is configured

namespace platform {

constexpr COLORREF RGB(int red, int green, int blue) {
    return (red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16;
}
constexpr int GetRValue(COLORREF colour) { return colour & 0xFF; }
constexpr int GetGValue(COLORREF colour) { return colour >> 8 & 0xFF; }
constexpr int GetBValue(COLORREF colour) { return colour >> 16 & 0xFF; }
constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;

constexpr int COLOR_WINDOW = 5;
constexpr int COLOR_WINDOWTEXT = 8;
constexpr int COLOR_HIGHLIGHT = 13;
constexpr int COLOR_HIGHLIGHTTEXT = 14;
constexpr int COLOR_BTNFACE = 15;
constexpr int COLOR_BTNSHADOW = 16;
constexpr int COLOR_GRAYTEXT = 17;
constexpr int COLOR_BTNTEXT = 18;
constexpr int COLOR_3DDKSHADOW = 21;
constexpr int COLOR_3DLIGHT = 22;

// Black for an index that is not listed.
COLORREF GetSysColor(int index);

}  // namespace platform
