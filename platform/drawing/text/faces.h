// Measures and draws single lines in a font. Remembers the widths and the drawn letters of recent
// lines, because the same lines come again and again: over the video thirty times a second.
#pragma once

#include "platform/drawing/inside/context.h"

namespace platform {

class Face {
 public:
    explicit Face(HFONT font);  // no font: the default one
    explicit Face(Font& font) { resolve(font); }

    const TEXTMETRICW& metrics() const { return metrics_; }
    int width(std::u16string_view line) const;
    std::vector<CaretStop> caret_stops(std::u16string_view line) const;
    // Draws the line with its top left corner at `at`, and only inside `clip`.
    void draw(const Context& context, POINT at, std::u16string_view line, COLORREF colour,
              const RECT& clip) const;

 private:
    void resolve(Font& font);

    // The font's number in the Qt module that draws text (class Painter); -1 when the module did
    // not run at the font's first use.
    int number_;
    TEXTMETRICW metrics_;
};

}  // namespace platform
