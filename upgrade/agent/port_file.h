// Stores the port on which the agent listens, in a file that an installation leaves alone.
#pragma once

#include <cstdint>

namespace zn {

uint16_t read_agent_port();  // kUptpPort without a file, 0 when the file names no port
bool write_agent_port(uint16_t port);

}  // namespace zn
