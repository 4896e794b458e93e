// Which handler answers each control request, and who may make it.
#pragma once

#include "services/packets/fields.h"

namespace zn {

class Connection;

// False when the request is refused: there is no login or no right, the body ends too early, or the
// handler refuses. An unknown code is ignored.
bool handle_control_request(Connection& connection, uint32_t code, PacketView body);

}  // namespace zn
