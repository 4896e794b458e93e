#include "app/context/recorders/addresses.h"

#include "app/common/items/host_address.h"
#include "services/identity/messages.h"
#include "services/identity/server_info.h"

namespace zn {

// The published port goes with a recorder that ends. Whoever listens on the usual one meanwhile is
// a stranger, who must not get the user's password.
ipkey local_recorder_key() {
    static uint16_t last_port = kDefaultServerPort;
    if (uint16_t port = 0; GetServerListenPort(port) && port) last_port = port;
    return {kLocalAddress, last_port};
}

std::u16string address_with_port(const ipkey& key) {
    return platform::format(u"%s:%u", dotted_address(key.address()), key.port());
}

}  // namespace zn
