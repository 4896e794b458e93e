#include "platform/disks/health/disk_service.h"

#include <algorithm>
#include <iomanip>
#include <optional>
#include <sstream>
#include <vector>

#include "platform/programs/starting/tool.h"

namespace platform {
namespace {

constexpr char kService[] = "org.freedesktop.UDisks2", kDrive[] = "org.freedesktop.UDisks2.Drive",
               kAta[] = "org.freedesktop.UDisks2.Drive.Ata",
               kDrives[] = "/org/freedesktop/UDisks2/drives/";

// Where the fields lie in the sectors with which a disk answers. ServedPort builds such sectors
// from the service's answers.
constexpr size_t kSerialNumber = 20, kSerialNumberSize = 20, kModel = 54, kModelSize = 40;
constexpr size_t kFirstEntry = 2, kEntrySize = 12, kEntries = 30;
constexpr int kTemperature = 194, kMilliKelvin = 4;

std::optional<std::istringstream> ask_bus(std::vector<std::string> words) {
    words.insert(words.begin(), {"busctl", "--timeout=10"});
    auto answer = run_tool(words, false);
    if (!answer) return {};
    return std::istringstream(*answer);
}

std::vector<std::string> served_drives() {
    std::vector<std::string> drives;
    auto objects = ask_bus({"tree", "--list", kService});
    for (std::string path; objects && std::getline(*objects, path);) {
        if (path.starts_with(kDrives)) drives.push_back(path);
    }
    std::ranges::sort(drives);
    return drives;
}

// Disks exchange the two characters of each word, and fill up with blanks.
void put_text(Sector& sector, size_t at, size_t size, const std::string& text) {
    for (size_t i = 0; i < size; ++i) sector[at + (i ^ 1)] = i < text.size() ? text[i] : ' ';
}

class ServedPort : public AtaPort {
 public:
    explicit ServedPort(std::string drive) : drive_(std::move(drive)) {}

    // Requests that would switch the disk's SMART or its auto-save on or off do nothing, and
    // succeed: that is left to the service.
    bool send(const AtaRequest& request, Sector& sector) override {
        if (request.drive != 0) return false;
        if (request.command == kAtaIdentify) return identify(sector);
        const bool attributes = request.features == kSmartReadAttributes;
        if (!attributes && request.features != kSmartReadThresholds) return true;
        return read_values(attributes, sector);
    }

 private:
    bool identify(Sector& sector) const {
        auto enabled = ask_bus({"get-property", kService, drive_, kAta, "SmartEnabled"});
        auto names = ask_bus({"get-property", kService, drive_, kDrive, "Model", "Serial"});
        std::string type, model, serial_number, on;
        if (!enabled || !names || !(*enabled >> type >> on) || on != "true") return false;
        if (!(*names >> type >> std::quoted(model) >> type >> std::quoted(serial_number)))
            return false;
        sector = {};
        put_text(sector, kModel, kModelSize, model);
        put_text(sector, kSerialNumber, kSerialNumberSize, serial_number);
        return true;
    }

    bool read_values(bool attributes, Sector& sector) const {
        auto answer = ask_bus({"call", kService, drive_, kAta, "SmartGetAttributes", "a{sv}", "0"});
        std::string type, name;
        size_t count = 0;
        if (!answer || !(*answer >> type >> count)) return false;
        sector = {};
        for (size_t i = 0; i < std::min(count, kEntries); ++i) {
            int id, flags, value, worst, threshold, unit, extensions;
            int64_t reading;
            *answer >> id >> std::quoted(name) >> flags >> value >> worst >> threshold >> reading >>
                unit >> extensions;
            if (!*answer || extensions) return false;
            uint8_t* const entry = &sector[kFirstEntry + i * kEntrySize];
            entry[0] = id;
            if (!attributes) {
                entry[1] = std::clamp(threshold, 0, 255);
                continue;
            }
            entry[3] = std::clamp(value, 0, 255);
            entry[4] = std::clamp(worst, 0, 255);
            if (id == kTemperature && unit == kMilliKelvin)
                entry[5] = std::clamp<int64_t>((reading - 273'150 + 500) / 1000, 0, 255);
        }
        return true;
    }

    const std::string drive_;
};

}  // namespace

std::shared_ptr<AtaPort> open_served_port(int port) {
    const std::vector<std::string> drives = served_drives();
    if (port < 0 || port >= static_cast<int>(drives.size())) return nullptr;
    return std::make_shared<ServedPort>(drives[port]);
}

}  // namespace platform
