#include "net/sockets/address.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

#include <algorithm>
#include <memory>

#include "platform/machine/adapters.h"
#include "platform/machine/host_lookup.h"
#include "platform/text/format.h"
#include "platform/text/scan.h"
#include "platform/text/trim.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

void set_unknown(SockAddr& address) {
    address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = INADDR_NONE;
}

// Copies up to `size` characters, terminator included.
void put_text(char16_t* out, size_t size, const std::u16string& text) {
    const size_t length = text.copy(out, size - 1);
    out[length] = 0;
}

std::u16string dotted(const SockAddr& address) {
    const uint32_t ip = get_sock_addr_uint(address);
    return platform::format(u"%u.%u.%u.%u", ip >> 24, (ip >> 16) & 0xFF, (ip >> 8) & 0xFF,
                            ip & 0xFF);
}

// The addresses at which other PCs can reach this one, in the order of the interfaces. The one on
// the router's side comes first, because another network card may lead only to the cameras. That is
// never a tunnel (VPN), even if the way out leads through it: the PCs in the house don't reach it.
// Interfaces without a cable come last. They are listed because a cable may be plugged in later.
std::vector<uint32_t> interface_addresses() {
    std::vector<uint32_t> found, silent, tunnels;
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) return found;
    for (const ifaddrs* item = list; item; item = item->ifa_next) {
        if (!item->ifa_addr || item->ifa_addr->sa_family != AF_INET) continue;
        if (!(item->ifa_flags & IFF_UP) || (item->ifa_flags & IFF_LOOPBACK)) continue;
        auto& group = item->ifa_flags & IFF_RUNNING ? found : silent;
        group.push_back(reinterpret_cast<const SockAddr*>(item->ifa_addr)->sin_addr.s_addr);
        if (item->ifa_flags & IFF_POINTOPOINT) tunnels.push_back(group.back());
    }
    freeifaddrs(list);
    for (const platform::Adapter& adapter : platform::adapters()) {  // the way out is the last one
        const auto place = std::ranges::find(found, htonl(adapter.address));
        const bool is_way_in =
            adapter.gateway && place != found.end() && !std::ranges::count(tunnels, *place);
        if (is_way_in) std::rotate(found.begin(), place, place + 1);
    }
    found.insert(found.end(), silent.begin(), silent.end());
    return found;
}

bool listens(const char* table, uint16_t port) {
    const std::unique_ptr<FILE, int (*)(FILE*)> file(fopen(table, "re"), fclose);
    if (!file) return false;
    constexpr unsigned kListen = 10;
    char line[512];
    while (fgets(line, sizeof line, file.get())) {
        unsigned local = 0, state = 0;
        if (platform::scan(line, "%*d: %*[0-9A-F]:%x %*[0-9A-F]:%*x %x", &local, &state) == 2 &&
            local == port && state == kListen) {
            return true;
        }
    }
    return false;
}

}  // namespace

uint16_t sock_getport(const SockAddr& address) { return ntohs(address.sin_port); }
void sock_setport(SockAddr& address, uint16_t port) { address.sin_port = htons(port); }
uint32_t get_sock_addr_uint(const SockAddr& address) { return ntohl(address.sin_addr.s_addr); }

int sock_addr_to_str(const SockAddr& address, char16_t* text) {
    put_text(text, 16, dotted(address));
    return 1;
}

int sock_addr_from_str(SockAddr& address, const char16_t* text) {
    uint64_t part[4] = {}, port = 0;
    const int found =
        platform::scan(text, u"%lu.%lu.%lu.%lu:%lu", &part[0], &part[1], &part[2], &part[3], &port);
    set_unknown(address);
    if (found < 4 || port > 65535) return 0;
    uint32_t ip = 0;
    for (const uint64_t number : part) {
        if (number > 255) return 0;
        ip = ip << 8 | static_cast<uint32_t>(number);
    }
    address.sin_addr.s_addr = htonl(ip);
    sock_setport(address, static_cast<uint16_t>(port));
    return 1;
}

std::string sock_host_of(const char16_t* text, uint16_t* port) {
    std::string host(platform::trimmed(platform::to_utf8(text), " "));
    if (const size_t colon = host.find(':'); colon != std::string::npos) {
        if (port) platform::scan(host.c_str() + colon + 1, "%hu", port);
        host.resize(colon);
    }
    return host;
}

int sock_addrbyname(SockAddr& address, const char16_t* text, const std::function<bool()>& is_left) {
    set_unknown(address);
    uint16_t port = 0;
    const std::string host = sock_host_of(text, &port);
    if (host.empty()) return 0;
    const auto found = platform::look_up_host(host, is_left, AF_INET).addresses;
    if (!found) return 0;
    address = *reinterpret_cast<const SockAddr*>(found->ai_addr);
    sock_setport(address, port);
    return 1;
}

int sock_namebyaddr(char16_t (&text)[128], const SockAddr& address) {
    char name[NI_MAXHOST];
    if (getnameinfo(reinterpret_cast<const sockaddr*>(&address), sizeof address, name, sizeof name,
                    nullptr, 0, NI_NAMEREQD) != 0) {
        put_text(text, std::size(text), dotted(address));
        return address.sin_addr.s_addr != INADDR_NONE;
    }
    const uint16_t port = sock_getport(address);
    put_text(text, std::size(text),
             port ? platform::format(u"%hs:%hu", name, port) : platform::to_utf16(name));
    return 1;
}

int sock_hostname(char16_t* text) {
    char name[129] = {};
    if (gethostname(name, sizeof name - 1) != 0) return 0;
    if (text) put_text(text, 129, platform::to_utf16(name));
    return 1;
}

uint32_t sock_hostaddr() {
    const std::vector<uint32_t> all = interface_addresses();
    return all.empty() ? htonl(INADDR_LOOPBACK) : all.front();
}

uint32_t* sock_hostaddr_all(int& count) {
    std::vector<uint32_t> all = interface_addresses();
    if (all.empty()) all.push_back(htonl(INADDR_LOOPBACK));
    count = 0;
    auto* const block = static_cast<uint32_t*>(malloc(all.size() * sizeof(uint32_t)));
    if (!block) return nullptr;
    std::copy(all.begin(), all.end(), block);
    count = static_cast<int>(all.size());
    return block;
}

int sock_is_port_used(uint16_t port) {
    return port < 1024 || port > 49151 || listens("/proc/net/tcp", port) ||
           listens("/proc/net/tcp6", port);
}

uint32_t sock_ntohl(uint32_t number) { return ntohl(number); }
uint32_t sock_htonl(uint32_t number) { return htonl(number); }
uint16_t sock_ntohs(uint16_t number) { return ntohs(number); }
uint16_t sock_htons(uint16_t number) { return htons(number); }

char16_t* sock_ntohsz(char16_t* text) {
    for (char16_t* unit = text; *unit; ++unit) *unit = ntohs(*unit);
    return text;
}

char16_t* sock_htonsz(char16_t* text) { return sock_ntohsz(text); }

}  // namespace zn
