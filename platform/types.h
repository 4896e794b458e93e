// The plain records of the desktop that the suite's interfaces name.
#pragma once

#include <cstdint>

namespace platform {

struct POINT {
    int32_t x, y;
    bool operator==(const POINT&) const = default;
};

struct SIZE {
    int32_t cx, cy;
    bool operator==(const SIZE&) const = default;
};

struct RECT {
    int32_t left, top, right, bottom;
    bool operator==(const RECT&) const = default;
};

// Red in the low byte, then green and blue.
using COLORREF = uint32_t;

// A picture in memory or in a file: rows of a multiple of 4 bytes, the lowest first. With a
// negative biHeight the topmost row comes first.
struct BITMAPINFOHEADER {
    uint32_t biSize;
    int32_t biWidth, biHeight;
    uint16_t biPlanes, biBitCount;
    uint32_t biCompression, biSizeImage;
    int32_t biXPelsPerMeter, biYPelsPerMeter;
    uint32_t biClrUsed, biClrImportant;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);

struct RGBQUAD {
    uint8_t rgbBlue, rgbGreen, rgbRed, rgbReserved;
};

struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1];  // as many as the header says
};

// An integer of the suite's interfaces that may carry a pointer: parameters of messages and
// commands, user data of callbacks, keys of jobs.
using Param = intptr_t;

// A broken-down time; weekday 0 is Sunday.
struct SYSTEMTIME {
    uint16_t wYear, wMonth, wDayOfWeek, wDay, wHour, wMinute, wSecond, wMilliseconds;
    bool operator==(const SYSTEMTIME&) const = default;
};
static_assert(sizeof(SYSTEMTIME) == 16);

// UTC = local time + Bias (minutes), plus DaylightBias in summer. StandardDate and DaylightDate are
// rules for every year. Their wDay says which wDayOfWeek of the month is meant: 1 is the first, 5
// the last.
struct TIME_ZONE_INFORMATION {
    int32_t Bias;
    char16_t StandardName[32];
    SYSTEMTIME StandardDate;
    int32_t StandardBias;
    char16_t DaylightName[32];
    SYSTEMTIME DaylightDate;
    int32_t DaylightBias;
};
static_assert(sizeof(TIME_ZONE_INFORMATION) == 172);

}  // namespace platform
