// Prints the picture of the camera that is shown alone, with what it is and when it was taken.
#pragma once

namespace zn {

class PlbFrame;

void print_picture(const PlbFrame& frame);

}  // namespace zn
