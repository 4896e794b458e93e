// Lines of text with a black outline, which can be read on any picture. Their pictures are kept,
// because the same few lines are drawn over every frame.
#pragma once

#include <map>
#include <string>
#include <tuple>

#include "common/types.h"
#include "platform/drawing/objects.h"
#include "platform/drawing/picture.h"

namespace zn {

class OutlinedText {
 public:
    // Draws the text at the top of the rectangle, and cuts it with an ellipsis where that is too
    // narrow.
    void draw(platform::HDC dc, platform::HFONT font, const std::u16string& text, const RECT& rect,
              COLORREF colour, bool centred);

 private:
    // Keeps the pictures of lines. Starts over when it is full, because a clock makes new lines for
    // ever.
    class Lines {
     public:
        const platform::Picture& get(platform::HFONT font, const std::u16string& text, int width,
                                     COLORREF colour);

     private:
        std::map<std::tuple<platform::HFONT, std::u16string, int, COLORREF>,
                 std::shared_ptr<platform::Picture>>
            pictures_;
        size_t bytes_ = 0;
    };

    // A clock's milliseconds are kept as pictures of their own. There are only a thousand of them,
    // and the lines with seconds, which are always new, must not push them out.
    Lines lines_, milliseconds_;
};

}  // namespace zn
