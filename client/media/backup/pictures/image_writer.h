// Writes still pictures: the first of each camera, as "Cam01.bmp" or "Cam01.jpg", with a watermark
// at the end of the file. A file that is there already is kept.
#pragma once

#include "client/media/backup/backup_writer.h"
#include "client/media/backup/pictures/stamps.h"

namespace zn {

class MdBakImg final : public MdBak {
 public:
    MdBakImg() : MdBak(kImageWriter) {}

    int InitBackup(const BakupItem& job, int viewer_choice) override;
    // Takes the rows of a 24-bit bitmap, whose width is a multiple of 4.
    int InsertDecoded(int32_t camera, std::span<const uint8_t> rgb,
                      const tagStrmFmt& format) override;
    int StopBackup() override;

 private:
    tagOSDInfo SetImageOsd(int32_t camera, utime time) const;

    const BakupItem* job_ = nullptr;
    BakImgUtil stamps_;
};

}  // namespace zn
