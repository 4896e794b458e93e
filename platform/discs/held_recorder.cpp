#include "platform/discs/held_recorder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <mutex>

#include "platform/disks/room/kept_room.h"
#include "platform/programs/starting/tool.h"

namespace platform {
namespace {

constexpr int64_t kDvdBytes = 2'295'104 * kDiscBlock;
constexpr int kProfileCdR = 0x09, kProfileCdRw = 0x0A;
// DVD-RAM, formatted DVD-RW, DVD+RW, BD-RE, a file.
constexpr int kOverwritableProfiles[] = {0x12, 0x13, 0x1A, 0x43, 0xFFFF};

// Guards the library's list of drives, which only one thread at a time may use.
std::mutex list_mutex;

// The blocks of the file system that a disc's head describes; 0 for none.
int64_t described_blocks(const DiscHead& head) {
    constexpr size_t kDescriptor = 16 * kDiscBlock, kBlockCount = 80;
    if (memcmp(&head[kDescriptor], "\1CD001", 6) != 0) return 0;
    uint32_t blocks;
    memcpy(&blocks, &head[kDescriptor + kBlockCount], sizeof blocks);
    return blocks;
}

}  // namespace

bool is_image_recorder(const Drive& drive) {
    struct stat info;
    return stat(drive.folder.c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}

int64_t image_capacity(const Drive& drive) { return drive.limit ? drive.limit : kDvdBytes; }

HeldRecorder::HeldRecorder(const Drive& drive)
    : place_(drive),
      image_(is_image_recorder(drive) ? drive.folder + "/disc.iso" : ""),
      lock_(open(drive.folder.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)) {
    if (flock(lock_, LOCK_EX | LOCK_NB) != 0) return;
    std::string address = image_.empty() ? drive.folder : "stdio:" + image_;
    {
        std::lock_guard lock(list_mutex);
        char device[BURN_DRIVE_ADR_LEN];  // behind a link such as /dev/cdrom
        if (image_.empty() && burn_drive_convert_fs_adr(address.data(), device) > 0)
            address = device;
        const auto grab = [&] { return burn_drive_scan_and_grab(&info_, address.data(), 0) > 0; };
        // Desktops mount a disc that holds something, and a mounted disc cannot be burnt. So it is
        // unmounted, which fails while a program has a file open there.
        if (!grab() && !(image_.empty() && run_tool({"umount", address}, false) && grab())) {
            info_ = nullptr;
            return;
        }
    }
    char profile_name[80];
    burn_disc_get_profile(this->drive(), &profile_, profile_name);
    overwritable_ = !image_.empty() || std::ranges::count(kOverwritableProfiles, profile_);
    overwritable_ ? look_at_overwritable_disc() : look_at_sequential_disc();
}

HeldRecorder::~HeldRecorder() {
    if (info_) {
        std::lock_guard lock(list_mutex);
        burn_drive_release(drive(), eject_);
        burn_drive_info_free(info_);
    }
    if (lock_ >= 0) close(lock_);
}

bool HeldRecorder::is_cd() const { return profile_ == kProfileCdR || profile_ == kProfileCdRw; }

void HeldRecorder::look_at_sequential_disc() {
    const burn_disc_status status = burn_disc_get_status(drive());
    disc_.blank = status == BURN_DISC_BLANK;
    disc_.present = disc_.blank || status == BURN_DISC_APPENDABLE || status == BURN_DISC_FULL;
    disc_.erasable = disc_.present && burn_disc_erasable(drive());
    int track_start;
    disc_.writable =
        disc_.blank ||
        (status == BURN_DISC_APPENDABLE && burn_disc_get_msc1(drive(), &last_session_) > 0 &&
         burn_disc_track_lba_nwa(drive(), nullptr, 0, &track_start, &next_session_) > 0);
    if (disc_.writable) disc_.free_bytes = burn_disc_available_space(drive(), nullptr);
}

// A disc is writable only if it is blank or holds an ISO file system. Anything else may be
// somebody's data, so the user must erase the disc first.
void HeldRecorder::look_at_overwritable_disc() {
    DiscHead head = {};
    off_t read = 0;
    constexpr int kQuiet = 2;
    burn_read_data(drive(), 0, head.data(), head.size(), &read, kQuiet);
    const int64_t used = described_blocks(head);
    disc_.present = disc_.erasable = true;
    disc_.blank = std::ranges::all_of(head, [](char byte) { return byte == 0; });
    disc_.writable = disc_.blank || (used > 0 && used < INT32_MAX - kHeadBlocks);
    if (!disc_.writable) return;
    next_session_ = (std::max<int64_t>(used, 1) + kHeadBlocks - 1) / kHeadBlocks * kHeadBlocks;
    const int64_t size =
        image_.empty() ? burn_disc_available_space(drive(), nullptr) : image_room();
    disc_.free_bytes = std::max<int64_t>(size - next_session_ * kDiscBlock, 0);
}

// How long the file can become.
int64_t HeldRecorder::image_room() const {
    struct statvfs disk;
    struct stat file;
    if (statvfs(place_.folder.c_str(), &disk) != 0) return 0;
    const int64_t taken = stat(image_.c_str(), &file) == 0 ? file.st_size : 0;
    const int64_t room = disk.f_bavail * disk.f_frsize - kept_free(place_.folder);
    return std::min(image_capacity(place_), taken + std::max<int64_t>(room, 0));
}

bool HeldRecorder::write_head(DiscHead& head) {
    constexpr int kFlush = 1;
    return burn_random_access_write(drive(), 0, head.data(), head.size(), kFlush) > 0;
}

bool HeldRecorder::erase() {
    if (!disc_.erasable) return false;
    if (!image_.empty()) return unlink(image_.c_str()) == 0 || errno == ENOENT;
    if (disc_.blank) return true;
    if (overwritable_) {
        DiscHead zeros = {};
        return write_head(zeros);
    }
    // Only a CD is erased the quick way: a DVD would then take no further session after its first.
    burn_disc_erase(drive(), is_cd());
    while (burn_drive_get_status(drive(), nullptr) != BURN_DRIVE_IDLE) usleep(100'000);
    return burn_drive_wrote_well(drive());
}

}  // namespace platform
