#include "common/drawing/icons.h"

#include <algorithm>

#include "platform/drawing/colours.h"

namespace zn {
namespace {

namespace look = platform::look;

constexpr int kUsualIconSize = 32;

constexpr struct {
    int id;
    const char16_t* symbol;
    COLORREF colour;
} kOemIcons[] = {
    {kOemError, u"error", look::kDanger},
    {kOemQuestion, u"help", look::kAccent},
    {kOemWarning, u"warning", look::kWarn},
    {kOemNote, u"info", look::kAccent},
};

}  // namespace

HICON LoadCrs(const char16_t* path) { return platform::load_icon_file(path); }

HICON LoadIconW(const char16_t* path, int width, int height) {
    return platform::load_icon_file(path, width, height);
}

HICON LoadOemCrs(int id) { return platform::LoadCursor(id); }

HICON LoadOemIcon(int id, int width, int height) {
    const int size = std::min(width, height);
    for (const auto& icon : kOemIcons) {
        if (icon.id != id) continue;
        return platform::symbol_icon(icon.symbol, size > 0 ? size : kUsualIconSize, icon.colour);
    }
    return nullptr;
}

int GetIconWidth(HICON icon) {
    int width = 0;
    GetIconSize(icon, &width, nullptr);
    return width;
}

int GetIconHeight(HICON icon) {
    int height = 0;
    GetIconSize(icon, nullptr, &height);
    return height;
}

int GetIconSize(HICON icon, int* width, int* height) {
    platform::IconInfo info;
    if (!GetIconInfo(icon, &info)) return 0;
    if (width) *width = 2 * info.hot_spot.x;
    if (height) *height = 2 * info.hot_spot.y;
    return 1;
}

void DrawIcon(HDC dc, const POINT* at, HICON icon) {
    if (at) draw_icon(dc, *at, icon);
}

}  // namespace zn
