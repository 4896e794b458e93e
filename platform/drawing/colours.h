// Colours, and those of the suite's look for what the platform draws by itself.
#pragma once

#include "platform/types.h"

namespace platform {

constexpr COLORREF RGB(int red, int green, int blue) {
    return (red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16;
}
constexpr int GetRValue(COLORREF colour) { return colour & 0xFF; }
constexpr int GetGValue(COLORREF colour) { return colour >> 8 & 0xFF; }
constexpr int GetBValue(COLORREF colour) { return colour >> 16 & 0xFF; }
constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;

// The skin's table of colours has the same values under the same names.
namespace look {
constexpr COLORREF kWindow = RGB(0x0E, 0x11, 0x16);
constexpr COLORREF kPanel = RGB(0x15, 0x19, 0x20);
constexpr COLORREF kRaised = RGB(0x23, 0x29, 0x34);
constexpr COLORREF kHover = RGB(0x2F, 0x37, 0x45);
constexpr COLORREF kLine = RGB(0x2A, 0x31, 0x3D);
constexpr COLORREF kText = RGB(0xE9, 0xED, 0xF3);
constexpr COLORREF kMuted = RGB(0x9B, 0xA6, 0xB6);
constexpr COLORREF kFaint = RGB(0x60, 0x6C, 0x7E);
constexpr COLORREF kAccent = RGB(0x5A, 0xA2, 0xFF);
constexpr COLORREF kAccentHover = RGB(0x82, 0xB9, 0xFF);
constexpr COLORREF kAccentDown = RGB(0x41, 0x88, 0xE6);
constexpr COLORREF kAccentDim = RGB(0x1C, 0x35, 0x57);
constexpr COLORREF kWarn = RGB(0xFF, 0xC2, 0x47);
constexpr COLORREF kDanger = RGB(0xFF, 0x6B, 0x6B);
}  // namespace look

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
