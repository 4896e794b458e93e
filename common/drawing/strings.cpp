#include "common/drawing/strings.h"

#include "platform/drawing/dc.h"

namespace zn {
namespace {

using namespace platform;

constexpr int kBlockTabWidth = 16;

void draw_block(HDC dc, std::u16string_view text, RECT* rect, unsigned format) {
    format |= DT_EXPANDTABS;
    // A text wraps only where there is room for a second line. Otherwise it is cut like a single
    // line.
    TEXTMETRICW font;
    GetTextMetrics(dc, &font);
    const bool has_room = (format & DT_CALCRECT) || height_of(*rect) >= 2 * font.tmHeight;
    if (!(format & DT_SINGLELINE) && has_room) format |= DT_WORDBREAK;
    format &= ~DT_SINGLELINE;
    const int mode = SetBkMode(dc, TRANSPARENT);
    const RECT box = draw_text_block(dc, text, *rect, format, kBlockTabWidth);
    SetBkMode(dc, mode);
    if (!(format & DT_CALCRECT)) return;
    *rect = {box.left, box.top, box.right + 1, box.bottom + 1};
}

void draw_plain(HDC dc, std::u16string_view text, RECT* rect, unsigned format) {
    if (format & DT_VCENTER) format |= DT_SINGLELINE;
    DrawText(dc, text.data(), static_cast<int>(text.size()), rect, format);
}

}  // namespace

void DrawString(HDC dc, const char16_t* text, int length, RECT* rect, unsigned format,
                COLORREF shadow) {
    if (!dc || !text || !rect || length < 0) return;
    const bool block = format & kStringBlock, shadowed = format & kStringShadow;
    const auto draw = block ? draw_block : draw_plain;
    format &= ~(kStringBlock | kStringShadow);
    if (format & DT_CALCRECT) {
        const std::u16string_view all = text;
        draw(dc, block ? all.substr(0, length) : all, rect, format);
        if (shadowed) ++rect->right, ++rect->bottom;
        return;
    }
    if (shadowed) {
        RECT below = moved(*rect, {1, 1});
        const COLORREF colour = SetTextColor(dc, shadow);
        draw(dc, text, &below, format);
        SetTextColor(dc, colour);
    }
    draw(dc, text, rect, format);
}

void DrawEdgeText(HDC dc, const char16_t* text, int length, const RECT* rect, COLORREF edge,
                  COLORREF colour) {
    if (!text || !rect || length <= 0) return;
    const SavedDc saved(dc);
    const auto draw = [&](POINT by) {
        DrawText(dc, {text, static_cast<size_t>(length)},
                 {rect->left + by.x, rect->top + by.y, rect->right, rect->bottom}, DT_SINGLELINE);
    };
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, edge);
    for (const POINT by : {POINT{-1, 0}, POINT{0, -1}, POINT{1, 0}, POINT{0, 1}}) draw(by);
    SetTextColor(dc, colour);
    draw({});
}

void AddPrivateFont(const char16_t* path) { add_font_file(path); }
void RemovePrivateFont(const char16_t*) {}

}  // namespace zn
