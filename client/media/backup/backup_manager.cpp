#include "client/media/backup/backup_manager.h"

#include <utility>
#include <vector>

#include "client/media/backup/backup_files.h"
#include "client/media/backup/native/native_writer.h"
#include "client/media/backup/package/package_writer.h"
#include "client/media/backup/pictures/avi_writer.h"
#include "client/media/backup/pictures/image_writer.h"
#include "common/time/clocks.h"
#include "media/image/convert.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

std::unique_ptr<MdBak> make_writer(BakWriterKind kind) {
    if (kind == kNativeWriter) return std::make_unique<MdBakZnbw>();
    if (kind == kAviWriter) return std::make_unique<MdBakAvi>();
    if (kind == kPackageWriter) return std::make_unique<MdBakSfx>();
    if (kind == kImageWriter) return std::make_unique<MdBakImg>();
    return nullptr;
}

std::unique_ptr<backup::MdStg> make_target(BakTargetKind kind) {
    if (kind == kFolderTarget) return std::make_unique<MdStgHdd>();
    if (kind == kDiscTarget) return std::make_unique<MdStgCdDvd>();
    if (kind == kUsbTarget) return std::make_unique<MdStgUsb>();
    if (kind == kTapeTarget) return std::make_unique<MdStgTape>();
    return nullptr;
}

}  // namespace

int MdBakMgr::SetBackupItem(const BakupItem* item, int viewer_choice, int stand_alone) {
    if (!item) return 0;
    ready_ = false;
    no_disc_ = 0;
    stand_alone_ = stand_alone;
    writer_.reset();
    job_ = std::make_unique<BakupItem>(*item);
    job_->package.start = job_->start;
    if (!job_->path.empty()) job_->path = platform::full_path(job_->path.str());
    writer_ = make_writer(job_->writer_kind);
    target_ = make_target(job_->target_kind);
    if (!writer_ || !target_ || !target_->InitStg(*job_) || (disc() && !disc_takes_job())) return 0;
    if (!job_->cameras || job_->path.empty() || !writer_->InitBackup(*job_, viewer_choice))
        return 0;
    writer_->SetConversion(conversion_);
    return ready_ = true;
}

bool MdBakMgr::disc_takes_job() {
    no_disc_ = !disc()->IsWritable();
    return !no_disc_ && std::cmp_less_equal(job_->size, GetFreeLBs(job_->device));
}

// Checked for each block, because recording and other programs fill the disk, too.
bool MdBakMgr::has_room() const { return free_space(job_->path.str()).value_or(0) > 0; }

int MdBakMgr::InsertBakup(int32_t camera, const STREAMHDR& block) {
    inserting_since_ms_ = hqtime_now_ms();
    const int inserted = ready_ && has_room() && writer_->InsertBakup(camera, block);
    inserting_since_ms_ = 0;
    return inserted;
}

int MdBakMgr::InsertDecoded(int32_t camera, std::span<const uint8_t> data,
                            const tagStrmFmt& format) {
    inserting_since_ms_ = hqtime_now_ms();
    const int inserted = ready_ && has_room() && insert_decoded(camera, data, format);
    inserting_since_ms_ = 0;
    return inserted;
}

int64_t MdBakMgr::InsertingForMs() const {
    const int64_t since = inserting_since_ms_;
    return since ? hqtime_now_ms() - since : 0;
}

int MdBakMgr::insert_decoded(int32_t camera, std::span<const uint8_t> data,
                             const tagStrmFmt& format) {
    if (!writer_->IsBakupType(kImageWriter)) return writer_->InsertDecoded(camera, data, format);
    return format.is_audio || insert_still(camera, data, format);
}

int MdBakMgr::insert_still(int32_t camera, std::span<const uint8_t> planar, tagStrmFmt format) {
    if (!is_planar_picture(planar, format)) return 0;
    std::vector<uint8_t> rgb(size_t{3} * format.width * format.height);
    YV12_to_RGB24(planar.data(), rgb.data(), format.width, format.height, 1);
    if (conversion_ && is_half_height(format)) {
        std::vector<uint8_t> doubled(2 * rgb.size());
        HalfD1ToD1_RGB24(doubled.data(), rgb.data(), format.width, format.height);
        rgb = std::move(doubled);
        format.height *= 2;
    }
    return writer_->InsertDecoded(camera, rgb, format);
}

int MdBakMgr::StopBakup() {
    if (!std::exchange(ready_, false)) return 0;
    const int whole = writer_->StopBackup();
    target_->StgClose();
    return whole;
}

void MdBakMgr::SetStarburnSts(int status) {
    if (disc()) disc()->SetStarburnSts(status);
}

}  // namespace zn
