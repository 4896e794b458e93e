// What the ATA disks of the PC say about their own health.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "common/text/zn_string.h"
#include "common/types.h"
#include "platform/disks/health/ata.h"

namespace zn {

// Whether a disk with this value of an attribute may fail soon. Not for the temperature, which is
// given in degrees and has no threshold.
constexpr bool is_in_danger(int value, int threshold) {
    return threshold != 0 && value <= threshold;
}

#pragma pack(push, 1)
// One byte for each attribute that the suite watches; 0 when the disk does not report it.
struct _tagSmartThreshold {
    uint8_t read_errors;          // attribute 1
    uint8_t throughput;           // 2
    uint8_t spin_up_time;         // 3
    uint8_t start_stop_count;     // 4
    uint8_t reallocated_sectors;  // 5
    uint8_t seek_errors;          // 7
    uint8_t seek_time;            // 8
    uint8_t power_on_hours;       // 9
    uint8_t spin_up_retries;      // 10
    uint8_t power_cycles;         // 12
    uint8_t temperature;          // 194; degrees Celsius in _tagSmartAttribute::values
    uint8_t transfer_errors;      // 199
    uint8_t write_errors;         // 200
};
static_assert(sizeof(_tagSmartThreshold) == 13);

struct _tagSmartAttribute {
    char16_t serial_number[20];  // ends with a 0 when it is shorter, as `model` does
    char16_t model[40];
    _tagSmartThreshold values;
};
static_assert(sizeof(_tagSmartAttribute) == 133);

// Sectors as disks send them. _tagSmartIDSECTOR is only the first half of one, because nobody needs
// the rest.
struct _tagSmartIDSECTOR {
    uint16_t configuration;
    uint16_t geometry[9];
    char serial_number[20];
    uint16_t firmware[7];
    char model[40];
    uint16_t abilities[81];
};
static_assert(sizeof(_tagSmartIDSECTOR) == 256);

struct _tagSmartReadAttribute {
    uint16_t revision;
    struct {
        uint8_t id;
        uint16_t flags;
        uint8_t value, worst;
        uint8_t raw[6];
        uint8_t reserved;
    } entries[30];
    uint8_t rest[150];
};
static_assert(sizeof(_tagSmartReadAttribute) == sizeof(platform::Sector));

struct _tagSmartReadThreshold {
    uint16_t revision;
    struct {
        uint8_t id, threshold;
        uint8_t reserved[10];
    } entries[30];
    uint8_t rest[150];
};
static_assert(sizeof(_tagSmartReadThreshold) == sizeof(platform::Sector));
#pragma pack(pop)

// Disks are numbered from 0, by port and then by their place on it. Functions return 1 or 0; 0 also
// for a disk that doesn't exist.
class HddSmart {
 public:
    virtual ~HddSmart() = default;

    // Looks for disks on the first `ports` ports, and takes at most `ports` disks. Finds none when
    // `ports` is above 16.
    int Smart_Init(int ports);
    int Smart_Release();
    uint32_t GetHddCount() const { return disks_.size(); }

    int ReadSMARTAttribute(int disk, _tagSmartAttribute* attributes);
    int ReadSMARTThreshold(int disk, _tagSmartThreshold* thresholds);
    int EnableSMART(int disk);
    int DisableSMART(int disk);
    int EnableAutoSave(int disk);
    int DisableAutoSave(int disk);
    // Model and serial number of each disk, one a line.
    ZnStringW GetStorageInfoText() const;

 private:
    struct Disk {
        std::shared_ptr<platform::AtaPort> port;  // shared by the disks on it
        uint8_t place;
        ZnStringW serial_number, model;
        std::optional<_tagSmartThreshold> thresholds;  // read once
    };

    Disk* find(int disk);
    int command(int disk, uint32_t control_code, uint8_t features, uint8_t sector_count);

    std::vector<Disk> disks_;
};

}  // namespace zn
