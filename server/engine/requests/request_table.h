// Which handler answers each control request, and who may make it.
#pragma once

#include "services/packets/fields.h"

namespace zn {

class Connection;

// False when the request is refused: no login, no right, or a body that ends too early. An unknown
// code is ignored.
bool handle_control_request(Connection& connection, uint32_t code, PacketView body);

}  // namespace zn
