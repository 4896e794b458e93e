// What the console does with each answer and notification of a recorder.
#pragma once

#include "app/context/consoles/responses.h"

namespace zn {

class WchFrame;

void take_news(WchFrame& frame, const Response& news);

}  // namespace zn
