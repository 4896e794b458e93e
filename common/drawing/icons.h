// Icons and cursors. The caller frees them with DestroyIcon. Null means failure.
#pragma once

#include "common/types.h"
#include "platform/drawing/icons.h"

namespace zn {

using platform::HDC;
using platform::HICON;

HICON LoadCrs(const char16_t* path);
HICON LoadIconW(const char16_t* path, int width, int height);  // 0: the file's own size
HICON LoadOemCrs(int id);

constexpr int kOemError = 32513;
constexpr int kOemQuestion = 32514;
constexpr int kOemWarning = 32515;
constexpr int kOemNote = 32516;
HICON LoadOemIcon(int id, int width, int height);

// These return twice the position of the hot spot. An icon has its hot spot in the middle, so they
// return the icon's size, or 1 less if that is odd. For a cursor, the result tells nothing about
// its size.
int GetIconWidth(HICON icon);
int GetIconHeight(HICON icon);
int GetIconSize(HICON icon, int* width, int* height);

void DrawIcon(HDC dc, const POINT* at, HICON icon);

}  // namespace zn
