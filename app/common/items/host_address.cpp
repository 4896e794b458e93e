#include "app/common/items/host_address.h"

#include "common/text/address_text.h"
#include "net/sockets/address.h"

namespace zn {

uint32_t resolve_address(const char16_t* host) {
    SockAddr found;
    return host && *host && sock_addrbyname(found, host) ? get_sock_addr_uint(found) : 0;
}

std::u16string dotted_address(uint32_t ipv4) {
    char16_t text[sizeof "255.255.255.255"];
    ipv4toaddr(text, std::size(text), ipv4);
    return text;
}

}  // namespace zn
