// Paints one picture of the table in tables.h: all its frames side by side, in the form in which
// the skin engine reads them.
#pragma once

#include <QImage>

#include "skin/tool/tables.h"

namespace skin {

struct Strip {
    QImage image;
    QSize frame;
    int step;  // from one frame to the next
    // Where a picture that stretches is cut: its middle and its far end begin there. 0 in a
    // direction in which it does not stretch.
    std::array<int, 2> horizontal{}, vertical{};
};

Strip paint(const Picture& picture, const Colours& colours);

}  // namespace skin
