#include "platform/disks/health/ata.h"

#include <fcntl.h>
#include <scsi/sg.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>
#include <string>
#include <vector>

#include "platform/disks/health/disk_service.h"
#include "platform/files/entries.h"
#include "platform/files/root.h"

namespace platform {
namespace {

bool reads(const AtaRequest& request) {
    return request.command == kAtaIdentify || request.features == kSmartReadAttributes ||
           request.features == kSmartReadThresholds;
}

class RecordedPort : public AtaPort {
 public:
    explicit RecordedPort(std::string folder) : folder_(std::move(folder)) {}

    bool send(const AtaRequest& request, Sector& sector) override {
        std::ofstream(folder_ + "/requests", std::ios::app | std::ios::binary)
            .write(reinterpret_cast<const char*>(&request), sizeof request);
        const char* name = request.command == kAtaIdentify            ? "identify"
                           : request.features == kSmartReadAttributes ? "attributes"
                           : request.features == kSmartReadThresholds ? "thresholds"
                                                                      : nullptr;
        const std::string disk = folder_ + '/' + std::to_string(request.drive) + '-';
        if (!name) return access((disk + "identify").c_str(), F_OK) == 0;
        std::ifstream file(disk + name, std::ios::binary);
        return !!file.read(reinterpret_cast<char*>(sector.data()), sector.size());
    }

 private:
    std::string folder_;
};

// A disk of this system, by the pass-through for ATA commands. It is alone on its port.
class RealPort : public AtaPort {
 public:
    explicit RealPort(int fd) : fd_(fd) {}
    ~RealPort() override { close(fd_); }

    bool send(const AtaRequest& request, Sector& sector) override {
        if (request.drive != 0) return false;
        const bool reading = reads(request);
        constexpr uint8_t kPassThrough = 0x85, kNoData = 3 << 1, kReadBlocks = 4 << 1;
        constexpr uint8_t kOneSectorIn = 0x0E;  // reads as many blocks as the sector count says
        uint8_t command[16] = {kPassThrough, reading ? kReadBlocks : kNoData};
        command[2] = reading ? kOneSectorIn : 0;
        command[4] = request.features;
        command[6] = reading ? 1 : request.sector_count;
        command[8] = request.sector_number;
        command[10] = request.cylinder_low;
        command[12] = request.cylinder_high;
        command[13] = request.drive_head;
        command[14] = request.command;

        uint8_t sense[32];
        sg_io_hdr_t io{};
        io.interface_id = 'S';
        io.cmdp = command;
        io.cmd_len = sizeof command;
        io.sbp = sense;
        io.mx_sb_len = sizeof sense;
        io.dxfer_direction = reading ? SG_DXFER_FROM_DEV : SG_DXFER_NONE;
        io.dxferp = reading ? sector.data() : nullptr;
        io.dxfer_len = reading ? sector.size() : 0;
        io.timeout = request.timeout;
        return ioctl(fd_, SG_IO, &io) == 0 && (io.info & SG_INFO_OK_MASK) == SG_INFO_OK;
    }

 private:
    int fd_;
};

// Disks that speak SCSI or ATA, in the order in which the system found them.
std::vector<std::string> real_disks() {
    std::vector<std::string> disks = names_in("/sys/block");
    std::erase_if(disks, [](const std::string& name) { return !name.starts_with("sd"); });
    std::sort(disks.begin(), disks.end(), [](const std::string& a, const std::string& b) {
        return a.size() != b.size() ? a.size() < b.size() : a < b;
    });
    return disks;
}

}  // namespace

std::shared_ptr<AtaPort> AtaPort::open(int port) {
    const std::string recorded = root_folder() + "/disks";
    if (access(recorded.c_str(), F_OK) == 0) {
        const std::string folder = recorded + '/' + std::to_string(port);
        const bool is_there = access(folder.c_str(), F_OK) == 0;
        return is_there ? std::make_shared<RecordedPort>(folder) : nullptr;
    }
    if (geteuid() != 0) return open_served_port(port);
    const std::vector<std::string> disks = real_disks();
    if (port < 0 || port >= static_cast<int>(disks.size())) return nullptr;
    const int fd = ::open(("/dev/" + disks[port]).c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    return fd < 0 ? nullptr : std::make_shared<RealPort>(fd);
}

}  // namespace platform
