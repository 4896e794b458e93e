#include "common/disks/hdd_smart.h"

#include <cstring>

namespace zn {
namespace {

using platform::AtaPort;
using platform::AtaRequest;

constexpr int kMaxDisks = 16;

// kRead reads attributes or thresholds, and kDisable disables SMART or switches auto-save: the
// request's features tell which. The sector count tells whether auto-save is switched on or off.
constexpr uint32_t kIdentify = 0x1B0501, kRead = 0x1B0502, kEnable = 0x1B0504, kDisable = 0x1B0505;
constexpr uint8_t kSmartEnable = 0xD8, kSmartDisable = 0xD9, kSmartAutoSave = 0xD2;
constexpr uint8_t kAutoSaveOn = 0xF1;

constexpr struct {
    uint8_t id;
    uint8_t _tagSmartThreshold::* field;
} kWatched[] = {
    {1, &_tagSmartThreshold::read_errors},         {2, &_tagSmartThreshold::throughput},
    {3, &_tagSmartThreshold::spin_up_time},        {4, &_tagSmartThreshold::start_stop_count},
    {5, &_tagSmartThreshold::reallocated_sectors}, {7, &_tagSmartThreshold::seek_errors},
    {8, &_tagSmartThreshold::seek_time},           {9, &_tagSmartThreshold::power_on_hours},
    {10, &_tagSmartThreshold::spin_up_retries},    {12, &_tagSmartThreshold::power_cycles},
    {194, &_tagSmartThreshold::temperature},       {199, &_tagSmartThreshold::transfer_errors},
    {200, &_tagSmartThreshold::write_errors},
};
constexpr uint8_t kTemperature = 194;

void note(_tagSmartThreshold& values, uint8_t id, uint8_t value) {
    for (const auto& watched : kWatched) {
        if (watched.id == id) values.*watched.field = value;
    }
}

AtaRequest smart_request(uint8_t place, uint32_t control_code, uint8_t features) {
    AtaRequest request;
    request.control_code = control_code;
    request.features = features;
    request.sector_count = 0;
    request.cylinder_low = 0x4F;
    request.cylinder_high = 0xC2;
    request.command = platform::kAtaSmart;
    request.drive = place;
    return request;
}

template <class Record>
bool read_record(AtaPort& port, const AtaRequest& request, Record& record) {
    platform::Sector sector{};
    if (!port.send(request, sector)) return false;
    memcpy(&record, sector.data(), sizeof record);
    return true;
}

// Disks send texts with the two characters of each word exchanged, and padded with blanks.
ZnStringW disk_text(const char* field, size_t length) {
    std::u16string text;
    for (size_t i = 0; i < length; ++i) text += static_cast<uint8_t>(field[i ^ 1]);
    ZnStringW result(text.c_str());
    result.trim();
    return result;
}

template <size_t N>
void put(char16_t (&field)[N], const ZnStringW& text) {
    memcpy(field, text.c_str(), std::min<size_t>(text.size(), N) * sizeof(char16_t));
}

}  // namespace

int HddSmart::Smart_Init(int ports) {
    Smart_Release();
    for (int number = 0; ports <= kMaxDisks && number < ports; ++number) {
        const auto port = AtaPort::open(number);
        for (uint8_t place = 0; port && place < 2; ++place) {
            AtaRequest request = smart_request(place, kIdentify, 0);
            request.cylinder_low = request.cylinder_high = 0;
            request.command = platform::kAtaIdentify;
            _tagSmartIDSECTOR id;
            constexpr uint16_t kRemovable = 0x80, kNotAta = 0x8000;
            if (!read_record(*port, request, id) || id.configuration & (kRemovable | kNotAta)) {
                continue;
            }
            if (disks_.size() == static_cast<size_t>(ports)) return 1;
            disks_.push_back({port,
                              place,
                              disk_text(id.serial_number, sizeof id.serial_number),
                              disk_text(id.model, sizeof id.model),
                              {}});
        }
    }
    return 1;
}

int HddSmart::Smart_Release() {
    disks_.clear();
    return 1;
}

HddSmart::Disk* HddSmart::find(int disk) {
    return disk >= 0 && disk < static_cast<int>(disks_.size()) ? &disks_[disk] : nullptr;
}

int HddSmart::ReadSMARTAttribute(int disk, _tagSmartAttribute* attributes) {
    const Disk* found = find(disk);
    _tagSmartReadAttribute sector;
    if (!found || !attributes) return 0;
    const auto request = smart_request(found->place, kRead, platform::kSmartReadAttributes);
    if (!read_record(*found->port, request, sector)) return 0;
    *attributes = {};
    put(attributes->serial_number, found->serial_number);
    put(attributes->model, found->model);
    for (const auto& entry : sector.entries) {
        note(attributes->values, entry.id, entry.id == kTemperature ? entry.raw[0] : entry.value);
    }
    return 1;
}

int HddSmart::ReadSMARTThreshold(int disk, _tagSmartThreshold* thresholds) {
    Disk* found = find(disk);
    if (!found || !thresholds) return 0;
    if (!found->thresholds) {
        _tagSmartReadThreshold sector;
        const auto request = smart_request(found->place, kRead, platform::kSmartReadThresholds);
        if (!read_record(*found->port, request, sector)) return 0;
        found->thresholds = _tagSmartThreshold{};
        for (const auto& entry : sector.entries) {
            note(*found->thresholds, entry.id, entry.threshold);
        }
    }
    *thresholds = *found->thresholds;
    return 1;
}

int HddSmart::command(int disk, uint32_t control_code, uint8_t features, uint8_t sector_count) {
    const Disk* found = find(disk);
    if (!found) return 0;
    AtaRequest request = smart_request(found->place, control_code, features);
    request.sector_count = sector_count;
    platform::Sector none;
    return found->port->send(request, none);
}

int HddSmart::EnableSMART(int disk) { return command(disk, kEnable, kSmartEnable, 0); }
int HddSmart::DisableSMART(int disk) { return command(disk, kDisable, kSmartDisable, 0); }
int HddSmart::EnableAutoSave(int disk) {
    return command(disk, kDisable, kSmartAutoSave, kAutoSaveOn);
}
int HddSmart::DisableAutoSave(int disk) { return command(disk, kDisable, kSmartAutoSave, 0); }

ZnStringW HddSmart::GetStorageInfoText() const {
    ZnStringW text;
    for (const Disk& disk : disks_) {
        text.append_format(u"%s %s\r\n", disk.model.c_str(), disk.serial_number.c_str());
    }
    return text;
}

}  // namespace zn
