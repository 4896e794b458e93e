// The lines of an edit field, and the places in them where the caret can stand.
#pragma once

#include <string>

#include "platform/drawing/text/text.h"

namespace platform {

class EditLines {
 public:
    struct Line {
        std::u16string shown;
        std::vector<CaretStop> stops;  // with indexes into the whole text
        int start() const { return stops.front().index; }
        int end() const { return stops.back().index; }
        int width() const { return stops.back().x; }
        int x_of(int index) const;
        int index_at(int x) const;  // the nearest
    };

    struct Manner {
        HFONT font;
        bool hidden;  // a dot for each character
        bool several;
        int wrap_width;  // 0: lines are not wrapped
    };

    void lay_out(std::u16string_view text, const Manner& manner);

    int count() const { return static_cast<int>(lines_.size()); }
    const Line& operator[](int line) const { return lines_[line]; }
    int line_of(int index) const;
    int widest() const;
    // The next place before (-1) or after (1) an index; at the text's ends the index itself.
    int neighbour(int index, int direction) const;
    // Where the caret shows in `line` for an index of that line. The end of a wrapped line is also
    // the start of the next line, and the caret would show there, so the place before it is taken.
    int place_in(int line, int index) const;

 private:
    std::vector<Line> lines_{Line{{}, {{0, 0}}}};  // never empty
};

}  // namespace platform
