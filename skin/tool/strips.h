// Paints a row of the table of pictures: its frames side by side, cut as the skin engine reads
// them.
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
