// Pens, brushes, fonts and the system's colours.

#include "platform/drawing/objects.h"

#include <algorithm>
#include <map>

#include "platform/drawing/inside/context.h"
#include "platform/drawing/inside/files.h"

namespace platform {
namespace {

constexpr struct {
    int index;
    COLORREF colour;
} kSystemColours[] = {
    {COLOR_WINDOW, look::kWindow},       {COLOR_WINDOWTEXT, look::kText},
    {COLOR_HIGHLIGHT, look::kAccentDim}, {COLOR_HIGHLIGHTTEXT, look::kText},
    {COLOR_BTNFACE, look::kPanel},       {COLOR_BTNSHADOW, look::kLine},
    {COLOR_GRAYTEXT, look::kFaint},      {COLOR_BTNTEXT, look::kText},
    {COLOR_3DDKSHADOW, look::kWindow},   {COLOR_3DLIGHT, look::kHover},
};

constexpr int kDefaultFontPixels = 13;
constexpr int kWidestPen = 1000;

}  // namespace

COLORREF GetSysColor(int index) {
    for (const auto& row : kSystemColours) {
        if (row.index == index) return row.colour;
    }
    return RGB(0, 0, 0);
}

bool DeleteObject(void* object) { return remove_handle(object); }

HPEN CreatePen(int style, int width, COLORREF colour) {
    auto pen = std::make_shared<Pen>();
    pen->description = {style, std::clamp(width, 1, kWidestPen), colour};
    return static_cast<HPEN>(add_handle(std::move(pen)));
}

HPEN null_pen() {
    static const HPEN pen = for_good(CreatePen(PS_NULL, 1, 0));
    return pen;
}

bool GetObject(HPEN handle, LOGPEN* description) {
    const auto pen = find_object<Pen>(handle);
    if (pen) *description = pen->description;
    return pen != nullptr;
}

HBRUSH CreateSolidBrush(COLORREF colour) {
    auto brush = std::make_shared<Brush>();
    brush->colour = colour;
    return static_cast<HBRUSH>(add_handle(std::move(brush)));
}

HBRUSH GetSysColorBrush(int index) {
    static const auto& brushes = *[] {
        auto* made = new std::map<int, HBRUSH>;
        for (const auto& row : kSystemColours)
            (*made)[row.index] = for_good(CreateSolidBrush(row.colour));
        return made;
    }();
    const auto found = brushes.find(index);
    return found == brushes.end() ? nullptr : found->second;
}

HBRUSH null_brush() {
    static const HBRUSH brush = for_good(CreateSolidBrush(CLR_INVALID));
    return brush;
}

COLORREF brush_colour(HBRUSH handle) {
    const auto brush = find_object<Brush>(handle);
    return brush ? brush->colour : CLR_INVALID;
}

HFONT CreateFontIndirectW(const LOGFONTW* description) {
    if (!description) return nullptr;
    auto font = std::make_shared<Font>();
    font->description = *description;
    font->description.lfFaceName[LF_FACESIZE - 1] = 0;
    return static_cast<HFONT>(add_handle(std::move(font)));
}

HFONT create_font(const char16_t* face, int pixels, int weight) {
    LOGFONTW description{};
    description.lfHeight = -pixels;
    description.lfWeight = weight;
    description.lfCharSet = DEFAULT_CHARSET;
    std::u16string_view(face).copy(description.lfFaceName, LF_FACESIZE);
    return CreateFontIndirectW(&description);
}

HFONT default_font() {
    static const HFONT font = for_good(create_font(u"Inter", kDefaultFontPixels));
    return font;
}

bool GetObject(HFONT handle, LOGFONTW* description) {
    const auto font = find_object<Font>(handle);
    if (font) *description = font->description;
    return font != nullptr;
}

int add_font_file(const char16_t* path) {
    const std::string bytes = whole_file(path);
    if (bytes.empty()) return 0;
    const PainterUse painter;
    return painter ? painter->add_fonts(bytes) : 0;
}

}  // namespace platform
