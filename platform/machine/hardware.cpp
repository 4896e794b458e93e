#include "platform/machine/hardware.h"

#include <sys/sysinfo.h>
#include <sys/utsname.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "platform/files/entries.h"
#include "platform/text/trim.h"

namespace platform {
namespace {

std::string bare(const std::string& text) { return std::string(trimmed(text, " \t\"")); }

std::string first_line(const std::string& path) {
    std::ifstream file(path);
    std::string line;
    std::getline(file, line);
    return bare(line);
}

std::string value_in(const char* path, const char* key, char separator) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        const size_t place = line.find(separator);
        if (place != line.npos && bare(line.substr(0, place)) == key) {
            return bare(line.substr(place + 1));
        }
    }
    return "";
}

// The list has lines "8086  Vendor", each followed by its devices: TAB "1533  Device".
std::string pci_name(const std::string& vendor, const std::string& device) {
    std::ifstream list("/usr/share/misc/pci.ids");
    std::string line;
    while (std::getline(list, line) && !line.starts_with(vendor + "  ")) {
    }
    if (!list) return "";
    const std::string maker = bare(line.substr(vendor.size()));
    while (std::getline(list, line) && (line.starts_with('\t') || line.starts_with('#'))) {
        if (line.starts_with('\t' + device + "  ")) {
            return maker + ' ' + bare(line.substr(1 + device.size()));
        }
    }
    return maker;
}

// `folder` is the device's folder below /sys. Returns the name that the maker gave the device,
// otherwise the name of its driver.
std::string device_name(const std::string& folder) {
    const std::string vendor = first_line(folder + "/vendor");
    const std::string device = first_line(folder + "/device");
    std::error_code error;
    const bool pci =
        std::filesystem::read_symlink(folder + "/subsystem", error).filename() == "pci";
    std::string name = pci && vendor.starts_with("0x") && device.starts_with("0x")
                           ? pci_name(vendor.substr(2), device.substr(2))
                           : first_line(folder + "/../product");
    if (name.empty()) name = std::filesystem::read_symlink(folder + "/driver", error).filename();
    return name;
}

}  // namespace

std::string processor_name() {
    for (const char* key : {"model name", "Model", "Hardware"}) {
        const std::string name = value_in("/proc/cpuinfo", key, ':');
        if (!name.empty()) return name;
    }
    utsname system;
    return uname(&system) == 0 ? system.machine : "";
}

std::string system_name() {
    const std::string name = value_in("/etc/os-release", "PRETTY_NAME", '=');
    return name.empty() ? "Linux" : name;
}

std::string kernel_version() {
    utsname system;
    return uname(&system) == 0 ? system.release : "";
}

std::string system_update() { return first_line("/etc/debian_version"); }

std::string graphics_card_name() {
    for (const std::string bus : {"/sys/bus/pci/devices/", "/sys/class/drm/"}) {
        std::vector<std::string> names = names_in(bus);
        std::ranges::sort(names);
        for (const std::string& name : names) {
            constexpr char kDisplayClass[] = "0x03";
            if (first_line(bus + name + "/class").starts_with(kDisplayClass)) {
                return device_name(bus + name);
            }
            if (name.starts_with("card")) return device_name(bus + name + "/device");
        }
    }
    return "";
}

std::string network_card_name(const std::string& adapter) {
    return device_name("/sys/class/net/" + adapter + "/device");
}

uint64_t memory_bytes() {
    struct sysinfo system;
    return sysinfo(&system) == 0 ? uint64_t{system.totalram} * system.mem_unit : 0;
}

}  // namespace platform
