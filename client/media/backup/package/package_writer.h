// Writes a package (package_format.h): "sfxviewer.com" in a folder of its own, made when the first
// block comes, and beside it "how to open.txt". After a refused block, StopBackup still completes
// the package, which then plays up to that block.
//
// The package's name ends with ".com" because Linux desktops let a file on a FAT stick run only if
// its name ends with ".com", ".exe" or ".bat", and take an ".exe" for another system's program.
#pragma once

#include <vector>

#include "client/media/backup/backup_writer.h"
#include "client/media/backup/package/package_format.h"
#include "common/files/file_io.h"

namespace zn {

class MdBakSfx final : public MdBak {
 public:
    explicit MdBakSfx(uint64_t largest = kLargestPackage)
        : MdBak(kPackageWriter), largest_(largest) {}

    int InitBackup(const BakupItem& job, int viewer_choice) override;  // 0 when the folder exists
    // Passes over a picture that is older than the last, and sound that the job does not want.
    int InsertBakup(int32_t camera, const STREAMHDR& block) override;
    int StopBackup() override;
    bool IsTooLarge() const override { return too_large_; }

 private:
    bool create_file();
    bool WriteSfxFile(const tagSfxHdr& header, const uint8_t* data, std::span<const uint8_t> mark);
    void count_block(const tagSfxHdr& header);
    bool CloseSfxFile();
    void write_help();

    const uint64_t largest_;
    const BakupItem* job_ = nullptr;
    int viewer_choice_ = 0;
    std::u16string path_;
    FileIO file_;
    PackageEnd end_;
    std::vector<tagSfxIdx> index_;
    uint32_t last_length_ = 0;
    int64_t playing_ms_ = 0;
    bool too_large_ = false;
    std::vector<uint8_t> block_;
};

}  // namespace zn
