// Asks the system's disk service (UDisks) for the health of disks, because the kernel tells it only
// to root, and a recorder runs as its owner.
#pragma once

#include "platform/disks/health/ata.h"

namespace platform {

// The disks that the service knows, in an order that stays, as ports with one disk each. Null for a
// number beyond them, and without the service.
std::shared_ptr<AtaPort> open_served_port(int port);

}  // namespace platform
