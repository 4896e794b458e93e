// Whose program is at the other end of a connection within this PC. The address does not tell:
// every user of the machine can connect from 127.0.0.1.
#pragma once

#include <sys/types.h>

#include <optional>

namespace zn {

// The user's id; nothing for a peer on another machine, and for one that has closed its socket.
std::optional<uid_t> sock_peer_user(int sock);

}  // namespace zn
