// Requests to the ATA disks of the PC, as the suite words them: by port and place on the port.
//
// Tests put a folder "disks" into the suite's root folder. The recorded sectors in it then stand in
// for the PC's disks: disks/0/0-identify, 0-attributes and 0-thresholds are the first disk on port
// 0, 1-identify and so on the second. What was asked of them is appended to disks/0/requests.
#pragma once

#include <array>
#include <cstdint>
#include <memory>

namespace platform {

#pragma pack(push, 1)
struct AtaRequest {
    uint32_t header_length = 28;
    char signature[8] = {'S', 'C', 'S', 'I', 'D', 'I', 'S', 'K'};
    uint32_t timeout = 10000;
    uint32_t control_code;
    uint32_t return_code = 0;
    uint32_t length = 529;
    uint32_t buffer_size = 0;
    uint8_t features;
    uint8_t sector_count;
    uint8_t sector_number = 0;
    uint8_t cylinder_low;
    uint8_t cylinder_high;
    uint8_t drive_head = 0;
    uint8_t command;
    uint8_t reserved = 0;
    uint8_t drive;  // 0 or 1: its place on the port
    uint8_t reserved_end[19] = {};
};
#pragma pack(pop)
static_assert(sizeof(AtaRequest) == 60);

constexpr uint8_t kAtaIdentify = 0xEC;
constexpr uint8_t kAtaSmart = 0xB0;
constexpr uint8_t kSmartReadAttributes = 0xD0;
constexpr uint8_t kSmartReadThresholds = 0xD1;

using Sector = std::array<uint8_t, 512>;

class AtaPort {
 public:
    // Null when the port has no disk, or the program may not ask it.
    static std::shared_ptr<AtaPort> open(int port);
    virtual ~AtaPort() = default;
    // Puts what a request reads into `sector`.
    virtual bool send(const AtaRequest& request, Sector& sector) = 0;
};

}  // namespace platform
