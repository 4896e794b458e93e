#include "client/media/backup/package/package_writer.h"

#include <sys/stat.h>

#include <algorithm>
#include <bit>

#include "client/media/backup/backup_files.h"
#include "client/media/backup/package/package_head.h"
#include "common/files/fs.h"
#include "common/time/utime.h"
#include "media/image/watermark.h"
#include "media/records/frame_kinds.h"
#include "platform/files/paths.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr uint64_t kLeastFreeSpace = 10 << 20;  // for the index

constexpr char16_t kHelp[] =
    u"This folder holds a recording, with the program that plays it.\r\n"
    u"\r\n"
    u"On a PC with Debian %hs or later, or another Linux as new as that:\r\n"
    u"\r\n"
    u"1. Click \"sfxviewer.com\" twice.\r\n"
    u"2. If nothing happens, click it with the right button, choose Properties, allow it\r\n"
    u"   to run as a program, and click it twice again.\r\n"
    u"\r\n"
    u"On any PC that has ffmpeg, this makes a film of it, without its sound:\r\n"
    u"\r\n"
    u"    ffmpeg -r %.3f -f m4v -skip_initial_bytes %u -i sfxviewer.com clip.mp4\r\n";

}  // namespace

int MdBakSfx::InitBackup(const BakupItem& job, int viewer_choice) {
    job_ = &job;
    viewer_choice_ = viewer_choice;
    path_ = job.path.str() + u"\\sfxviewer.com";
    end_.info.start = job.package.start;
    end_.info.cameras = job.cameras;
    end_.tail.app_id = job.package.app_id;
    return !fs_is_exist(job.path) && fs_mak_dir(job.path);
}

int MdBakSfx::InsertBakup(int32_t, const STREAMHDR& block) {
    const bool picture = block.kind == kStrmVideo;
    if (free_space(job_->path.str()).value_or(0) <= kLeastFreeSpace) return 0;
    if ((!picture && block.kind != kStrmAudio) || block.data_length < 0) return 0;
    if (picture ? block.time < end_.info.last_frame : job_->package.audio != 1) return 1;

    const auto* data = reinterpret_cast<const uint8_t*>(&block + 1);
    std::vector<uint8_t> mark;
    tagSfxHdr header{.number = end_.info.all_frames,
                     .time = block.time,
                     .codec = block.codec,
                     .kind = static_cast<int16_t>(block.kind),
                     .previous_length = last_length_,
                     .format = std::bit_cast<uint32_t>(VIDDATFMT{block.video})};
    if (picture) {
        const bool key = block.frame_kind == kStrmKeyFrame || index_.empty();
        header.key_number = key ? header.number : index_.back().number;
        header.frame_kind = block.frame_kind;
        header.watermark = block.watermark && block.data_length > 0;
    }
    if (header.watermark) {
        mark.resize(GetWmarkLen());
        WmarkImg(data, block.data_length, mark.data());
        // The viewer checks only this new mark. If the recorder's mark, at the end of `data`, shows
        // that the frame was changed, the new one must show it, too.
        if (IsDamagedWmarkImg(data, block.data_length)) mark[0] ^= 0xFF;
    }
    header.data_length = block.data_length + mark.size();
    return (file_.IsOpen() || create_file()) && WriteSfxFile(header, data, mark);
}

bool MdBakSfx::create_file() {
    if (!file_.Open(path_.c_str(), kFileWrite | kFileCreateNew | kFileShareRead)) return false;
    if (!write_package_head(file_, viewer_choice_, end_.tail)) {
        file_.Close();
        fs_del_file(path_.c_str());
        return false;
    }
    end_.info.frames_end = end_.tail.first_frame;
    chmod(platform::find_path(path_).c_str(), 0700);  // not every file system keeps that
    return true;
}

// When only a part of the block can be written, the index later overwrites that part.
bool MdBakSfx::WriteSfxFile(const tagSfxHdr& header, const uint8_t* data,
                            std::span<const uint8_t> mark) {
    const uint64_t length = sizeof header + header.data_length;
    const uint64_t closing = index_.size() * sizeof(tagSfxIdx) + sizeof end_;
    const bool too_large = end_.info.frames_end + length + closing > largest_;
    too_large_ |= too_large;
    if (too_large || header.data_length > kLargestPackageBlock) return false;
    const auto* head = reinterpret_cast<const uint8_t*>(&header);
    block_.assign(head, head + sizeof header);
    block_.insert(block_.end(), data, data + header.data_length - mark.size());
    block_.insert(block_.end(), mark.begin(), mark.end());
    if (file_.WriteAt(end_.info.frames_end, block_.data(), length) != length) return false;
    count_block(header);
    last_length_ = length;
    end_.info.frames_end += length;
    return true;
}

void MdBakSfx::count_block(const tagSfxHdr& header) {
    tagSfxInfo& info = end_.info;
    if (header.kind == kStrmAudio) {
        info.has_audio = 1;
        return;
    }
    if (header.key_number == header.number)
        index_.push_back({.number = header.number, .offset = info.frames_end, .time = header.time});
    if (info.start == 0) info.start = header.time;
    ++info.all_frames;
    info.counted_frames += header.time >= info.start;
    // A pause in the recording must not slow down the film that is made of it.
    if (info.counted_frames > 1)
        playing_ms_ += std::min<int64_t>(header.time - info.last_frame, kSecond);
    info.last_frame = header.time;
}

bool MdBakSfx::CloseSfxFile() {
    end_.tail.index = end_.info.frames_end;
    end_.info.index_count = index_.size();
    const uint32_t index_size = index_.size() * sizeof(tagSfxIdx);
    const int64_t summary = end_.tail.index + index_size;
    const bool whole = (index_.empty() ||
                        file_.WriteAt(end_.tail.index, index_.data(), index_size) == index_size) &&
                       file_.WriteAt(summary, &end_, sizeof end_) == sizeof end_ &&
                       file_.SetFileSize64(summary + sizeof end_) && file_.Flush();
    file_.Close();
    return whole;
}

// Tells how to open the package when nothing happens: a file loses its run bit in mails and
// downloads, and nothing inside it can help then.
void MdBakSfx::write_help() {
    const tagSfxInfo& info = end_.info;
    const double rate =
        playing_ms_ > 0 ? (info.counted_frames - 1) * double{kSecond} / playing_ms_ : 1;
    const std::string text =
        platform::to_utf8(platform::format(kHelp, DEBIAN_RELEASE, rate, end_.tail.first_frame));
    fs_replace_file((job_->path.str() + u"\\how to open.txt").c_str(), text.data(), text.size());
}

int MdBakSfx::StopBackup() {
    if (!file_.IsOpen()) return 1;
    if (!CloseSfxFile()) return 0;
    write_help();
    return 1;
}

}  // namespace zn
