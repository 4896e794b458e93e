// Asks the system's disk service (UDisks) for the health of disks, because the kernel tells it only
// to root, and a recorder runs as its owner.
#pragma once

#include "platform/disks/health/ata.h"

namespace platform {

// The service doesn't say on which port a disk is. So each disk gets a port of its own: the first
// by name is on port 0, the second on port 1. Null when there is no such disk, or no service.
std::shared_ptr<AtaPort> open_served_port(int port);

}  // namespace platform
