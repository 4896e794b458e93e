// A text cut into the lines that DrawText shows.
#pragma once

#include <string>

#include "platform/drawing/text/faces.h"

namespace platform {

struct TextLine {
    struct Run {
        int x;
        std::u16string text;
    };
    std::vector<Run> runs;  // what stands between tabs
    int width = 0;
    int marked_from = 0, marked_to = 0;  // in pixels: the letter that "&" underlines
};

// Heeds the format's flags about breaks, tabs, prefixes and ellipses. With DT_CALCRECT and a width
// of 0, shortens nothing.
std::vector<TextLine> lay_out(const Face& face, std::u16string_view text, uint32_t format,
                              int width, int tab_width);

size_t fitting_length(const Face& face, std::u16string_view text, int width);

}  // namespace platform
