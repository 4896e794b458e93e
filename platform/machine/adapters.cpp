#include "platform/machine/adapters.h"

#include <arpa/inet.h>
#include <linux/rtnetlink.h>
#include <net/if.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <map>
#include <tuple>

#include "platform/machine/hardware.h"
#include "platform/text/scan.h"

namespace platform {
namespace {

using Adapters = std::map<unsigned, Adapter>;  // by the system's index

// The kernel knows nothing of DHCP. But a leased address has a limited life, so an address that
// isn't permanent counts as leased.
void take_address(const nlmsghdr* message, Adapters& found) {
    const auto* entry = static_cast<const ifaddrmsg*>(NLMSG_DATA(message));
    const auto adapter = found.find(entry->ifa_index);
    if (adapter == found.end() || adapter->second.address) return;
    int size = IFA_PAYLOAD(message);
    for (const rtattr* item = IFA_RTA(entry); RTA_OK(item, size); item = RTA_NEXT(item, size)) {
        if (item->rta_type != IFA_LOCAL) continue;
        uint32_t address;
        memcpy(&address, RTA_DATA(item), sizeof address);
        adapter->second.address = ntohl(address);
        adapter->second.mask = ~uint64_t{0} << (32 - entry->ifa_prefixlen);
        adapter->second.dhcp = !(entry->ifa_flags & IFA_F_PERMANENT);
    }
}

void read_addresses(Adapters& found) {
    const int kernel = socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC, NETLINK_ROUTE);
    if (kernel < 0) return;
    struct {
        nlmsghdr header;
        ifaddrmsg which;
    } request = {{sizeof request, RTM_GETADDR, NLM_F_REQUEST | NLM_F_DUMP, 1, 0},
                 {AF_INET, 0, 0, 0, 0}};
    bool more = send(kernel, &request, sizeof request, 0) > 0;
    while (more) {
        alignas(nlmsghdr) char block[16384];
        ssize_t size = TEMP_FAILURE_RETRY(recv(kernel, block, sizeof block, 0));
        more = size > 0;
        auto* message = reinterpret_cast<const nlmsghdr*>(block);
        for (; more && NLMSG_OK(message, size); message = NLMSG_NEXT(message, size)) {
            more = message->nlmsg_type == RTM_NEWADDR;
            if (more) take_address(message, found);
        }
    }
    close(kernel);
}

// Returns the name of the adapter whose default route the system prefers.
std::string read_gateways(Adapters& found) {
    std::string preferred;
    uint32_t best = UINT32_MAX;
    std::ifstream routes("/proc/net/route");
    for (std::string line; std::getline(routes, line);) {
        std::string name;
        uint32_t target, gateway, flags, references, uses, metric, mask;
        if (scan(line.c_str(), "%s %x %x %x %u %u %u %x", &name, &target, &gateway, &flags,
                 &references, &uses, &metric, &mask) != 8 ||
            mask != 0) {
            continue;
        }
        const auto adapter = found.find(if_nametoindex(name.c_str()));
        if (adapter == found.end()) continue;
        if (!adapter->second.gateway) adapter->second.gateway = ntohl(gateway);
        if (metric < best) std::tie(best, preferred) = std::tie(metric, name);
    }
    return preferred;
}

bool has_entry(const Adapter& adapter, const char* name) {
    return access(("/sys/class/net/" + adapter.name + name).c_str(), F_OK) == 0;
}

bool is_card(const Adapter& adapter) { return has_entry(adapter, "/device"); }

// Whether the card is used directly, and not through a bridge.
bool is_own_way(const Adapter& adapter) {
    return is_card(adapter) && !has_entry(adapter, "/master");
}

std::vector<uint32_t> servers_in(const char* path) {
    std::vector<uint32_t> servers;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        std::string text;
        in_addr address;
        if (scan(line.c_str(), "nameserver %s", &text) == 1 &&
            inet_pton(AF_INET, text.c_str(), &address) == 1) {
            servers.push_back(ntohl(address.s_addr));
        }
    }
    return servers;
}

}  // namespace

std::vector<Adapter> adapters() {
    Adapters found;
    if (struct if_nameindex* const names = if_nameindex()) {
        for (const auto* each = names; each->if_index; ++each) {
            if (strcmp(each->if_name, "lo") != 0) found[each->if_index].name = each->if_name;
        }
        if_freenameindex(names);
    }
    read_addresses(found);
    const std::string way_out = read_gateways(found);

    std::vector<Adapter> list;
    for (auto& [index, adapter] : found) {
        if (!adapter.address && !is_card(adapter)) continue;
        adapter.description = network_card_name(adapter.name);
        if (adapter.description.empty()) adapter.description = adapter.name;
        list.push_back(adapter);
    }
    std::ranges::stable_sort(list, {}, [&](const Adapter& adapter) {
        return std::tuple(adapter.name == way_out, is_own_way(adapter), adapter.address != 0);
    });
    return list;
}

std::vector<uint32_t> name_servers() {
    constexpr uint32_t kSystemResolver = 0x7F000035;  // 127.0.0.53 only passes questions on
    const std::vector<uint32_t> servers = servers_in("/etc/resolv.conf");
    if (servers.empty() || servers[0] != kSystemResolver) return servers;
    return servers_in("/run/systemd/resolve/resolv.conf");
}

}  // namespace platform
