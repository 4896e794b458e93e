#include "client/media/backup/pictures/image_writer.h"

#include "client/media/backup/backup_files.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "media/image/jpeg.h"
#include "media/image/watermark.h"

namespace zn {
namespace {

constexpr int kJpegQuality = 85;

bool BackupBMP(const char16_t* path, uint8_t* rgb, int width, int height) {
    return WriteBitmapFile(path, rgb, width, height, 24, 1);
}

bool BackupJPG(const char16_t* path, uint8_t* rgb, int width, int height) {
    std::vector<uint8_t> jpeg(jpeg_capacity(width, height));
    int length = 0;
    FileIO file;
    return RGB24_to_JPEG(rgb, jpeg.data(), length, width, height, kJpegQuality) &&
           file.Open(path, kFileWrite | kFileCreateNew) &&
           file.Write(jpeg.data(), length) == static_cast<uint32_t>(length);
}

}  // namespace

int MdBakImg::InitBackup(const BakupItem& job, int) {
    job_ = &job;
    stamps_.SetDTFormat(job.date_format.str());
    return fs_mak_dir(job.path);
}

int MdBakImg::InsertDecoded(int32_t camera, std::span<const uint8_t> rgb,
                            const tagStrmFmt& format) {
    const bool jpeg = job_->images.kind == kBakJpeg;
    if (!jpeg && job_->images.kind != kBakBmp) return 0;
    copied_cameras_ |= uint64_t{1} << camera;
    const std::u16string path = platform::format(jpeg ? u"%s\\Cam%02d.jpg" : u"%s\\Cam%02d.bmp",
                                                 job_->path.c_str(), camera + 1);
    if (fs_is_exist(path.c_str())) return 1;

    std::vector<uint8_t> stamped(rgb.begin(), rgb.end());
    BakImgUtil::SetOSDRgb24(stamped.data(), format.width, format.height,
                            SetImageOsd(camera, format.time));
    if ((jpeg ? BackupJPG : BackupBMP)(path.c_str(), stamped.data(), format.width, format.height) &&
        WmarkImg(path.c_str()) && flush_file(path)) {
        return 1;
    }
    fs_del_file(path.c_str());  // the next job would keep half a picture
    return 0;
}

tagOSDInfo MdBakImg::SetImageOsd(int32_t camera, utime time) const {
    tagOSDInfo texts;
    if (job_->images.stamp_watermark) texts.push_back({kOsdBottomRight, u"WaterMarked"});
    if (job_->images.stamp_time) {
        texts.push_back(
            {kOsdTopLeft, platform::format(u"[Cam%d]%s", camera + 1, stamps_.time_text(time))});
    }
    return texts;
}

int MdBakImg::StopBackup() { return fs_is_dir(job_->path); }

}  // namespace zn
