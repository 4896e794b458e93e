#include "services/system/net_settings.h"

#include <optional>

#include "platform/machine/adapters.h"
#include "platform/machine/control.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

using platform::Adapter;

std::optional<Adapter> the_adapter() {
    const std::vector<Adapter> all = platform::adapters();
    return all.empty() ? std::nullopt : std::optional(all.back());
}

int get_text(std::string Adapter::* field, std::u16string& text) {
    const std::optional<Adapter> adapter = the_adapter();
    if (adapter) text = platform::to_utf16((*adapter).*field);
    return adapter.has_value();
}

}  // namespace

int GetNetAddrFromSys(uint32_t& ip) {
    uint8_t dhcp;
    uint32_t mask, gateway;
    return GetNetAddrFromSys(dhcp, ip, mask, gateway);
}

int GetNetAddrFromSys(uint8_t& dhcp, uint32_t& ip, uint32_t& mask, uint32_t& gateway) {
    const std::optional<Adapter> found = the_adapter();
    const Adapter adapter = found.value_or(Adapter());
    dhcp = adapter.dhcp;
    ip = adapter.address;
    mask = adapter.mask;
    gateway = adapter.gateway;
    return found.has_value();
}

int GetNetDnsFromSys(uint32_t& dns1, uint32_t& dns2) {
    std::vector<uint32_t> servers = platform::name_servers();
    servers.resize(2);
    dns1 = servers[0];
    dns2 = servers[1];
    return 1;
}

int GetNetWinsFromSys(uint32_t& primary, uint32_t& secondary) {
    primary = secondary = 0;
    return the_adapter().has_value();
}

int GetNetName(std::u16string& name) { return get_text(&Adapter::name, name); }
int GetNetDesc(std::u16string& description) { return get_text(&Adapter::description, description); }

int SetNetAddrToSys(uint8_t dhcp, uint32_t ip, uint32_t mask, uint32_t gateway) {
    const std::optional<Adapter> adapter = the_adapter();
    return adapter && platform::set_adapter_address(adapter->name, dhcp, ip, mask, gateway);
}

int SetNetDnsToSys(uint32_t dns1, uint32_t dns2) {
    const std::optional<Adapter> adapter = the_adapter();
    return adapter && platform::set_name_servers(adapter->name, dns1, dns2);
}

int SetNetWinsToSys(uint32_t wins1, uint32_t wins2) { return !wins1 && !wins2; }

}  // namespace zn
