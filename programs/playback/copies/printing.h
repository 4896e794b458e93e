// Prints the picture of the camera that is shown alone, with the camera's name and the time.
#pragma once

namespace zn {

class PlbFrame;

void print_picture(const PlbFrame& frame);

}  // namespace zn
