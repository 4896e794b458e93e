// Drives for backups, jobs that write onto them, and blocks as a recorder sends them.
#pragma once

#include "client/media/backup/backup_item.h"
#include "media/records/stream_header.h"
#include "platform/disks/drives.h"
#include "platform/testing/test_aid.h"

namespace zntest {

using namespace zn;

// A drive of this PC for as long as the object lives.
class TestDrive {
 public:
    explicit TestDrive(char16_t letter, platform::DriveKind kind = platform::DriveKind::kRemovable,
                       uint64_t limit = 0);
    ~TestDrive() { Pull(); }
    void Pull() const { platform::detach_drive(letter_); }
    void Limit(uint64_t bytes) const;
    const std::string& folder() const { return folder_.path(); }

 private:
    const char16_t letter_;
    const platform::DriveKind kind_;
    TempFolder folder_;
};

// A job with sound. Exported images get the stamps for the time and for the watermark. It writes to
// E:, or, if it is for a disc, to the first disc recorder.
BakupItem make_job(BakType type, BakMedium medium, uint64_t cameras, utime from, utime to);

// Puts small files into the program folder in the place of the launcher and the viewer.
void stand_in_for_viewer();

std::string content_of(const std::u16string& path);

// A block as a recorder sends it. Each byte of its data holds the lowest byte of its time.
struct MadeBlock {
    MadeBlock(strmknd kind, utime time, int length, bool key = true);
    MadeBlock& watermarked();
    MadeBlock& recorded_for(uint32_t type);
    operator const STREAMHDR&() const { return *reinterpret_cast<const STREAMHDR*>(bytes.data()); }

    std::vector<uint8_t> bytes;
};

}  // namespace zntest
