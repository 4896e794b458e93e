// What the recorders answer and tell, and who in the console takes it.
#pragma once

#include "app/context/consoles/responses.h"

namespace zn {

class PlbFrame;

void on_response(PlbFrame& frame, const Response& response);

// For g_uUpdateSetupMsg: asks anew for what this console uses of it.
void on_setup_changed(Param change, Param address);

}  // namespace zn
