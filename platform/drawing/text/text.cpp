#include "platform/drawing/text/text.h"

#include <algorithm>

#include "platform/drawing/text/layout.h"

namespace platform {
namespace {

constexpr int kCharactersToATab = 8;

int left_edge(const RECT& rect, int width, uint32_t format) {
    if (format & DT_CENTER) return rect.left + (width_of(rect) - width) / 2;
    return format & DT_RIGHT ? rect.right - width : rect.left;
}

int top_edge(const RECT& rect, int height, uint32_t format) {
    if (format & DT_VCENTER) return rect.top + (height_of(rect) - height) / 2;
    return format & DT_BOTTOM ? rect.bottom - height : rect.top;
}

void draw_line(const Context& context, const Face& face, const TextLine& line, POINT at,
               const RECT& clip) {
    const HDC dc = context.as_class;
    const DcState& state = context.state;
    if (state.background_mode == OPAQUE) {
        const RECT cell = moved({0, 0, line.width, face.metrics().tmHeight}, at);
        fill_rect(dc, intersection(cell, clip), state.background_colour);
    }
    for (const TextLine::Run& run : line.runs) {
        face.draw(context, {at.x + run.x, at.y}, run.text, state.text_colour, clip);
    }
    if (line.marked_to > line.marked_from) {
        const int y = face.metrics().tmAscent + 1;
        const RECT mark = moved({line.marked_from, y, line.marked_to, y + 1}, at);
        fill_rect(dc, intersection(mark, clip), state.text_colour);
    }
}

}  // namespace

RECT draw_text_block(HDC dc, std::u16string_view text, const RECT& rect, uint32_t format,
                     int tab_width) {
    const auto context = find_context(dc);
    if (!context) return {rect.left, rect.top, rect.left, rect.top};
    const Face face(*context->state.font);
    const int line_height = face.metrics().tmHeight;
    if (tab_width <= 0) tab_width = kCharactersToATab * face.metrics().tmAveCharWidth;
    const std::vector<TextLine> lines = lay_out(face, text, format, width_of(rect), tab_width);
    const int height = static_cast<int>(lines.size()) * line_height;
    const int top = top_edge(rect, height, format);

    int width = 0, y = top;
    for (const TextLine& line : lines) {
        if (!(format & DT_CALCRECT)) {
            draw_line(*context, face, line, {left_edge(rect, line.width, format), y},
                      format & DT_NOCLIP ? kEverywhere : rect);
        }
        width = std::max(width, line.width);
        y += line_height;
    }
    return CRect({left_edge(rect, width, format), top}, {width, height});
}

int DrawText(HDC dc, const char16_t* text, int length, RECT* rect, uint32_t format) {
    if (!text || !rect) return 0;
    if (!(format & DT_SINGLELINE)) format &= ~(DT_VCENTER | DT_BOTTOM);
    const std::u16string_view view = length < 0 ? text : std::u16string_view(text, length);
    const CRect box = draw_text_block(dc, view.substr(0, view.find(u'\0')), *rect, format, 0);
    if (format & DT_CALCRECT) *rect = CRect({rect->left, rect->top}, box.Size());
    return box.Height();
}

int DrawText(HDC dc, std::u16string_view text, const RECT& rect, uint32_t format) {
    RECT own = rect;
    return DrawText(dc, text.empty() ? u"" : text.data(), static_cast<int>(text.size()), &own,
                    format);
}

void TextOut(HDC dc, int x, int y, std::u16string_view text) {
    DrawText(dc, text, {x, y, x, y}, DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP);
}

SIZE GetTextExtent(HDC dc, std::u16string_view text) {
    return CRect(draw_text_block(dc, text, {}, DT_SINGLELINE | DT_NOPREFIX | DT_CALCRECT, 0))
        .Size();
}

bool GetTextMetrics(HDC dc, TEXTMETRICW* metrics) {
    const auto context = find_context(dc);
    *metrics = context ? Face(*context->state.font).metrics() : TEXTMETRICW{};
    return context != nullptr;
}

TEXTMETRICW font_metrics(HFONT font) { return Face(font).metrics(); }
int text_width(HFONT font, std::u16string_view text) { return Face(font).width(text); }

std::vector<CaretStop> caret_stops(HFONT font, std::u16string_view text) {
    return Face(font).caret_stops(text);
}

size_t fitting_length(HFONT font, std::u16string_view text, int width) {
    return fitting_length(Face(font), text, width);
}

}  // namespace platform
