// Asks the system's disk service (UDisks) for the health of disks, because the kernel tells it only
// to root, and a recorder runs as its owner.
#pragma once

#include "platform/disks/health/ata.h"

namespace platform {

// Numbers the service's disks from 0, in the order of their names, and returns disk `port` as a
// port that has only this disk. Null when there is no such disk, or no service.
std::shared_ptr<AtaPort> open_served_port(int port);

}  // namespace platform
