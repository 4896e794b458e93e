#include "platform/machine/control.h"

#include <stdio.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <bit>
#include <optional>
#include <sstream>

#include "platform/machine/options.h"
#include "platform/programs/starting/tool.h"
#include "platform/text/format.h"
#include "platform/time/zone_list.h"

namespace platform {
namespace {

using Words = std::vector<std::string>;

// The tools must not ask for a password, because nobody may be there to type it.
bool ask_system(const char* tool, Words words) {
    words.insert(words.begin(), {tool, "--no-ask-password"});
    return run_tool(words).has_value();
}

std::string dotted(uint32_t address) {
    if (!address) return "";
    return format("%u.%u.%u.%u", address >> 24, address >> 16 & 255, address >> 8 & 255,
                  address & 255);
}

// The id of the stored connection that runs on the adapter. If none runs, for example because no
// router gives addresses, this is the first one that could run there. We don't look for the
// adapter in the list of running connections, because a VPN that runs over it stands there with the
// same adapter.
std::string connection_on(const std::string& adapter) {
    constexpr char kRunningAndOthers[] = "GENERAL.CON-UUID,CONNECTIONS.AVAILABLE-CONNECTIONS";
    std::istringstream found(
        run_tool({"nmcli", "-g", kRunningAndOthers, "device", "show", adapter}).value_or(""));
    std::string uuid;
    found >> uuid;
    return uuid;
}

// Changes the stored settings of the adapter's connection, and puts them in force.
bool change_connection(const std::string& adapter, Words settings) {
    if (!options().set_network) return false;
    const std::string uuid = connection_on(adapter);
    if (uuid.empty()) return false;
    settings.insert(settings.begin(), {"nmcli", "connection", "modify", "uuid", uuid});
    return run_tool(settings) &&
           (run_tool({"nmcli", "device", "reapply", adapter}, false) ||
            run_tool({"nmcli", "-w", "10", "connection", "up", "uuid", uuid, "ifname", adapter}));
}

}  // namespace

bool set_clock(int64_t unix_ms) {
    const time_t seconds = unix_ms / 1000;
    tm utc;
    if (!options().set_clock || unix_ms < 0 || !gmtime_r(&seconds, &utc)) return false;
    const std::string time =
        format("%04d-%02d-%02d %02d:%02d:%02d.%03d UTC", 1900 + utc.tm_year, 1 + utc.tm_mon,
               utc.tm_mday, utc.tm_hour, utc.tm_min, utc.tm_sec, unix_ms % 1000);
    return ask_system("timedatectl", {"set-time", time});
}

bool set_time_zone(const std::string& name) {
    return options().set_clock && std::ranges::count(time_zones(), name, &ListedZone::name) &&
           ask_system("timedatectl", {"set-timezone", name});
}

bool keeps_clock_itself() {
    return run_tool({"timedatectl", "show", "--property=NTP", "--value"}) == "yes\n";
}

bool set_adapter_address(const std::string& adapter, bool dhcp, uint32_t address, uint32_t mask,
                         uint32_t gateway) {
    if (dhcp) {
        return change_connection(adapter,
                                 {"ipv4.method", "auto", "ipv4.addresses", "", "ipv4.gateway", ""});
    }
    const int prefix = std::countl_one(mask);
    if (!address || !prefix || prefix != std::popcount(mask)) return false;
    return change_connection(adapter, {"ipv4.method", "manual", "ipv4.addresses",
                                       format("%s/%d", dotted(address), prefix), "ipv4.gateway",
                                       dotted(gateway), "ipv4.route-metric", "1"});
}

bool set_name_servers(const std::string& adapter, uint32_t first, uint32_t second) {
    const std::string servers = dotted(first) + (first && second ? "," : "") + dotted(second);
    return change_connection(
        adapter, {"ipv4.dns", servers, "ipv4.ignore-auto-dns", servers.empty() ? "no" : "yes"});
}

bool restart_machine() { return options().power && ask_system("systemctl", {"reboot"}); }
bool switch_off_machine() { return options().power && ask_system("systemctl", {"poweroff"}); }

bool end_desktop_session() {
    return options().power && ask_system("loginctl", {"terminate-session", ""});
}

}  // namespace platform
