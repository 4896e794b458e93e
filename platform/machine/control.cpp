#include "platform/machine/control.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <spawn.h>
#include <stdio.h>
#include <string.h>
#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <algorithm>
#include <bit>
#include <optional>
#include <sstream>

#include "platform/machine/options.h"
#include "platform/text/format.h"
#include "platform/time/zone_list.h"

namespace platform {
namespace {

using Words = std::vector<std::string>;

constexpr int kPatienceMs = 60'000;  // a lease may take that long

// -1 when it does not start.
pid_t start_tool(Words& words, int output) {
    std::vector<char*> argv;
    for (std::string& word : words) argv.push_back(word.data());
    argv.push_back(nullptr);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    pid_t pid;
    const int error = posix_spawnp(&pid, argv[0], &files, nullptr, argv.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    if (error) fprintf(stderr, "%s: %s\n", argv[0], strerror(error));
    return error ? -1 : pid;
}

// What the tool printed; none when it failed or hung.
std::optional<std::string> run_tool(Words words) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return {};
    const pid_t pid = start_tool(words, ends[1]);
    close(ends[1]);
    std::string printed;
    for (pollfd output = {ends[0], POLLIN, 0}; pid > 0;) {
        if (TEMP_FAILURE_RETRY(poll(&output, 1, kPatienceMs)) <= 0) {
            kill(pid, SIGKILL);
            break;
        }
        char block[1024];
        const ssize_t size = TEMP_FAILURE_RETRY(read(ends[0], block, sizeof block));
        if (size <= 0) break;
        printed.append(block, size);
    }
    close(ends[0]);
    int status = 1;
    if (pid > 0) TEMP_FAILURE_RETRY(waitpid(pid, &status, 0));
    return status == 0 ? std::optional(printed) : std::nullopt;
}

// Nobody may be there to type a password.
bool ask_system(const char* tool, Words words) {
    words.insert(words.begin(), {tool, "--no-ask-password"});
    return run_tool(words).has_value();
}

std::string dotted(uint32_t address) {
    if (!address) return "";
    return format("%u.%u.%u.%u", address >> 24, address >> 16 & 255, address >> 8 & 255,
                  address & 255);
}

// Changes the stored settings of the connection that runs on the adapter, and puts them in force.
bool change_connection(const std::string& adapter, Words settings) {
    if (!options().set_network) return false;
    std::istringstream active(
        run_tool({"nmcli", "-g", "UUID,DEVICE", "connection", "show", "--active"}).value_or(""));
    for (std::string uuid, device;
         std::getline(active, uuid, ':') && std::getline(active, device);) {
        if (device != adapter) continue;
        settings.insert(settings.begin(), {"nmcli", "connection", "modify", "uuid", uuid});
        return run_tool(settings) && run_tool({"nmcli", "device", "reapply", adapter});
    }
    return false;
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
