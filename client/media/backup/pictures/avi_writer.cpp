#include "client/media/backup/pictures/avi_writer.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "client/media/backup/backup_files.h"
#include "common/files/fs.h"
#include "common/time/utime.h"
#include "media/base/pixels/square_picture.h"
#include "media/image/watermark.h"
#include "platform/fitted.h"
#include "platform/programs/device_library.h"

namespace zn {
namespace {

int bytes_a_second(AUDDATFMT format) {
    return format.sample_rate * format.channels * (format.bits / 8);
}

// Where a picture of that shape lies in the film.
RECT place_in(SIZE film, SIZE shape) {
    const RECT place = platform::fitted({0, 0, film.cx, film.cy}, shape);
    return {place.left & ~1, place.top & ~1, place.right & ~1, place.bottom & ~1};
}

// How long a step lasts in the film, in ms: with sound always a second, otherwise as long as in the
// recording.
int64_t length_of(const SyncUnit& step) {
    return step.sound ? kSecond : std::max<int64_t>(step.end - step.start, 1);
}

}  // namespace

int MdBakAvi::InitBackup(const BakupItem& job, int) {
    job_ = &job;
    stamps_.SetDTFormat(job.date_format.str());
    return fs_mak_dir(job.path);
}

int MdBakAvi::InsertDecoded(int32_t camera, std::span<const uint8_t> data,
                            const tagStrmFmt& format) {
    failed_ = failed_ || !(format.is_audio ? InsertAudStrm(data, format)
                                           : InsertVidStrm(camera, data, format));
    return !failed_;
}

int MdBakAvi::StopBackup() {
    const bool written = wait_for_writing() && !failed_ && write_rest() && last_picture_;
    bool kept = CloseAviFile();
    for (ClosedFile& file : closed_) {
        // Waits until every file has its watermark, also after a failure. Otherwise the console's
        // own thread would wait for that when it deletes this writer, and its window would hang.
        const bool is_marked = file.is_marked.get();
        kept = kept && is_marked && flush_file(file.path);
    }
    return kept && written;
}

// --- Into the steps -----------------------------------------------------------------------------

// Pictures stay planar, because AviFile takes them so.
bool MdBakAvi::InsertVidStrm(int32_t camera, std::span<const uint8_t> planar,
                             const tagStrmFmt& format) {
    if (!is_planar_picture(planar, format)) return false;
    const SIZE shape{format.width, format.height * (conversion_ && is_half_height(format) ? 2 : 1)};
    if (size_.cx == 0) size_ = shape;
    std::vector<uint8_t> picture =
        scaled_picture(planar.data(), {format.width, format.height}, size_, place_in(size_, shape));
    stamps_.SetOSDYv12(picture.data(), size_.cx, size_.cy, format.time, camera);
    const SharedBytes stamped = share_bytes(std::move(picture));
    steps_.add_picture({.time = format.time, .data = stamped}, stamped.get());
    return OnSyncAudVid();
}

bool MdBakAvi::InsertAudStrm(std::span<const uint8_t> samples, const tagStrmFmt& format) {
    if (bytes_a_second(format.audio) <= 0) return true;
    // A file has only one format of sound, so another format begins the next file.
    if (format.audio != sound_format_) {
        if (!wait_for_writing()) return false;
        if ((file_ || steps_.bytes_per_second()) && !(write_rest() && CloseAviFile())) return false;
        sound_format_ = format.audio;
    }
    steps_.add_sound(format.time, format.audio, samples.data(), static_cast<int>(samples.size()));
    return OnSyncAudVid();
}

// --- Into the files -----------------------------------------------------------------------------

bool MdBakAvi::OnSyncAudVid() {
    if (steps_.ready().empty()) return true;
    if (!wait_for_writing()) return false;
    const auto steps =
        std::make_shared<const std::deque<SyncUnit>>(std::exchange(steps_.ready(), {}));
    // When no thread can be started, the one that waits for the result does the work.
    const auto write = [this, steps] { return write_steps(*steps); };
    writing_ = std::async(std::launch::async | std::launch::deferred, write);
    return true;
}

bool MdBakAvi::write_rest() {
    steps_.flush();
    return OnSyncAudVid() && wait_for_writing();
}

bool MdBakAvi::wait_for_writing() { return !writing_.valid() || writing_.get(); }

bool MdBakAvi::write_steps(const std::deque<SyncUnit>& steps) {
    for (const SyncUnit& step : steps) {
        if (!step.is_last() && !write_step(step)) return false;
        if (file_ && file_->size() > full_file_ && !CloseAviFile()) return false;
    }
    return true;
}

// Every step begins with a picture, so that a player has one wherever it starts. That picture is
// the last one before the step or, where there is none, the step's own first one.
bool MdBakAvi::write_step(const SyncUnit& step) {
    const SharedBytes first =
        last_picture_ || step.pictures.empty() ? last_picture_ : step.pictures[0].data;
    if (!first) return true;  // sound before all pictures
    if (!file_ && !open_file()) return false;
    // A step without sound ends with its last picture, and a step with sound begins with its sound.
    // So there may be a pause between them, for which silence is written: a second at most.
    const int64_t pause = silent_until_ ? std::min(step.start - silent_until_, kSecond) : 0;
    if (step.sound && pause > 0 && !write_sound(nullptr, pause)) return false;
    silent_until_ = step.sound ? 0 : step.end;

    const int64_t start = step_position_;
    if (!write_sound(step.sound, length_of(step))) return false;
    const bool begins_late = step.pictures.empty() || step.pictures[0].due > step.start;
    if (begins_late && picture_position_ < start && !write_picture(first, start)) return false;
    for (const SyncPicture& picture : step.pictures) {
        const int64_t position = start + picture.due - step.start;
        if (!write_picture(picture.data, std::max(position, picture_position_ + 1))) return false;
    }
    return true;
}

// Writes `sound` for the next `ms` milliseconds, and moves the position on. If `sound` is too
// short, silence is added, because the sound would otherwise run ahead of the pictures.
bool MdBakAvi::write_sound(const SharedBytes& sound, int64_t ms) {
    const auto bytes_up_to = [&](int64_t position) {
        return position * sound_format_.sample_rate / kSecond * sound_format_.channels *
               (sound_format_.bits / 8);
    };
    const size_t least = bytes_up_to(step_position_ + ms) - bytes_up_to(step_position_);
    step_position_ += ms;
    std::vector<uint8_t> samples = sound ? *sound : std::vector<uint8_t>();
    samples.resize(std::max(samples.size(), least), sound_format_.bits == 8 ? 0x80 : 0);
    return file_->WriteAviAudio(samples);
}

bool MdBakAvi::write_picture(const SharedBytes& picture, int64_t position) {
    last_picture_ = picture;
    picture_position_ = position;
    return file_->WriteAviFrame(picture->data(), position);
}

bool MdBakAvi::open_file() {
    const int camera = std::bit_width(static_cast<uint32_t>(job_->cameras));
    const bool first = path_.empty();
    path_ = platform::format(u"%s\\Cam%02d.avi", job_->path.c_str(), camera);
    for (int number = 2; !first && fs_is_exist(path_.c_str()); ++number)
        path_ = platform::format(u"%s\\Cam%02d(%d).avi", job_->path.c_str(), camera, number);

    static const auto create = reinterpret_cast<decltype(&platform::CreateAviFile)>(
        platform::device_function("znavi", "CreateAviFile"));
    if (!create) return false;
    file_.reset(create(path_.c_str(), {.compressor = std::max(job_->avi.compressor, 0),
                                       .quality = job_->avi.quality,
                                       .width = size_.cx,
                                       .height = size_.cy,
                                       .sample_rate = sound_format_.sample_rate,
                                       .channels = sound_format_.channels,
                                       .bits = sound_format_.bits}));
    step_position_ = silent_until_ = 0;
    picture_position_ = -1;
    return file_ != nullptr;
}

bool MdBakAvi::CloseAviFile() {
    const std::unique_ptr<platform::AviFile> file = std::move(file_);
    if (!file) return true;
    if (!file->Finish()) return false;
    const auto mark = [path = path_] { return WmarkAvi(path.c_str()) != 0; };
    closed_.push_back({path_, std::async(std::launch::async | std::launch::deferred, mark)});
    return true;
}

}  // namespace zn
