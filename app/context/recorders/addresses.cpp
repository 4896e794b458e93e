#include "app/context/recorders/addresses.h"

#include "app/common/items/host_address.h"
#include "services/identity/messages.h"
#include "services/identity/server_info.h"

namespace zn {

ipkey local_recorder_key() { return {kLocalAddress, FindLocalServer()}; }

std::u16string address_with_port(const ipkey& key) {
    return platform::format(u"%s:%u", dotted_address(key.address()), key.port());
}

}  // namespace zn
