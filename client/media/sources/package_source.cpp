#include "client/media/sources/package_source.h"

#include <algorithm>
#include <bit>

#include "media/base/stream_header.h"
#include "platform/kernel/make_thread.h"

namespace zn {
namespace {

constexpr size_t kMostWaitingBlocks = 30;
constexpr uint8_t kEndOfPackage[4] = {};

}  // namespace

MdSrcProxySfx::MdSrcProxySfx()
    : QueuedSource({.blocks = kMostWaitingBlocks, .patience = std::chrono::milliseconds(200)}),
      package_(std::make_unique<PackageReader>()) {}

// --- What the package holds ---------------------------------------------------------------------

void MdSrcProxySfx::SetSfxPath(const char16_t* path) {
    auto package = std::make_unique<PackageReader>();
    if (!path || !package->open(path)) return;
    const std::lock_guard guard(reader_mutex_);
    end_reading();
    package_ = std::move(package);
    has_file_ = true;
    if (const auto cameras = static_cast<uint32_t>(GetCambit()))
        camera_ = std::countr_zero(cameras);
    // The first picture tells the resolution. The first block may be sound.
    const Block picture = package_->key_frame_from(0);
    if (picture)
        resolution_ = std::bit_cast<VIDDATFMT>(uint32_t{picture->header.format}).resolution;
}

void MdSrcProxySfx::GetSfxTimeRange(utime& start, utime& last_frame) const {
    start = package_->info().start;
    last_frame = package_->info().last_frame;
}

const tagSfxIdx* MdSrcProxySfx::GetSfxInxItem(int32_t position) const {
    const std::vector<tagSfxIdx>& index = package_->index();
    return position >= 0 && position < std::ssize(index) ? &index[position] : nullptr;
}

utime MdSrcProxySfx::FindSfxTimeById(int32_t frame) const {
    const tagSfxIdx* item = GetSfxInxItem(std::max(package_->key_frame_of(frame) - 1, 0));
    return frame > 0 && item ? item->time : 0;
}

// The number that a frame has in the whole package, where the frames before the start time are
// counted, too.
int64_t MdSrcProxySfx::number_of(int32_t frame) const {
    const tagSfxInfo& info = package_->info();
    return int64_t{frame} + (info.all_frames - info.counted_frames);
}

// The first picture that matches, from that key frame on; the last one when none does.
template <class Matches>
MdSrcProxySfx::Block MdSrcProxySfx::find_picture(int key, Matches matches) const {
    const tagSfxIdx* const item = GetSfxInxItem(key);
    Block found;
    for (Block next = item ? package_->key_frame_from(item->offset) : Block(); next;
         next = package_->after(*next)) {
        if (next->header.kind != kStrmVideo) continue;
        found = next;
        if (matches(found->header)) break;
    }
    return found;
}

utime MdSrcProxySfx::TimeOf(int32_t frame) const {
    const int64_t number = number_of(frame);
    const Block found = find_picture(package_->key_frame_of(number), [&](const tagSfxHdr& picture) {
        return picture.number >= number;
    });
    return found ? found->header.time : 0;
}

int32_t MdSrcProxySfx::FrameAt(utime time) const {
    const std::vector<tagSfxIdx>& index = package_->index();
    const auto later = std::ranges::upper_bound(
        index, time, {}, [](const tagSfxIdx& item) { return utime{item.time}; });
    const int key = std::max<int>(later - index.begin() - 1, 0);
    const Block found =
        find_picture(key, [&](const tagSfxHdr& picture) { return picture.time >= time; });
    return found ? std::max<int64_t>(found->header.number - number_of(0), 0) : 0;
}

// --- Requests -----------------------------------------------------------------------------------

int MdSrcProxySfx::Connect(ZNGUID passport, int64_t) {
    SetPassport(&passport);
    Close();
    return 1;
}

void MdSrcProxySfx::Close() {
    const std::lock_guard guard(reader_mutex_);
    end_reading();
}

void MdSrcProxySfx::end_reading() {
    stopped_ = true;
    begin_run();
    if (reader_.joinable()) reader_.join();
    EmptyStream();
}

int MdSrcProxySfx::Start(uint64_t cameras, int64_t, int64_t, strmdir direction, int32_t) {
    const std::lock_guard guard(reader_mutex_);
    if (reader_.joinable()) return 1;
    started_ |= cameras;
    stopped_ = false;
    if (platform::make_thread(reader_, [=, this, run = begin_run()] { onReadSfx(run, direction); }))
        return 1;
    started_ &= ~cameras;
    return 0;
}

int MdSrcProxySfx::Stop(uint64_t cameras) {
    const std::lock_guard guard(reader_mutex_);
    end_reading();
    started_ &= ~cameras;
    return 1;
}

int MdSrcProxySfx::Pause(uint64_t) {
    stopped_ = true;
    begin_run();
    return 0;
}

int MdSrcProxySfx::WaitStream(int& count) {
    count = 0;
    return !stopped_ && QueuedSource::WaitStream(count);
}

// --- The reader ---------------------------------------------------------------------------------

void MdSrcProxySfx::onReadSfx(Run run, strmdir direction) {
    if (!has_file_) return;
    const bool forward = direction == kStrmForward;
    Block block = package_->first();
    while (block && !stopped_) {
        if (const Block wanted = find_frame(wanted_frame_.exchange(0), direction)) block = wanted;
        if (!deliver(run, *block, direction)) break;
        // Only a picture ends the play: sound may already have the time of the last picture, but
        // that picture still follows.
        const tagSfxHdr& header = block->header;
        if (header.kind == kStrmVideo &&
            (forward ? header.time >= package_->info().last_frame : header.number == 0)) {
            break;
        }
        block = forward ? package_->after(*block) : package_->before(*block);
    }
    push(run, camera_, end_marker(kStrmForward), kEndOfPackage);
}

MdSrcProxySfx::Block MdSrcProxySfx::find_frame(int32_t frame, strmdir direction) {
    if (!frame) return {};
    const int64_t number = number_of(frame);
    const int key = package_->key_frame_of(number);
    if (direction != kStrmForward) {
        return find_picture(
            key, [&](const tagSfxHdr& picture) { return stopped_ || picture.number >= number; });
    }
    const tagSfxIdx* const item = GetSfxInxItem(key);
    Block found = item ? package_->key_frame_from(item->offset) : Block();
    // Goes back to the sound blocks directly in front of the key frame, because they hold the sound
    // of its time.
    while (found && !stopped_) {
        const Block before = package_->before(*found);
        if (!before || before->header.kind != kStrmAudio) break;
        found = before;
    }
    return found;
}

bool MdSrcProxySfx::deliver(Run run, const PackageReader::Block& block, strmdir direction) {
    const tagSfxHdr& stored = block.header;
    const bool picture = stored.kind == kStrmVideo;
    if (!picture && !(stored.kind == kStrmAudio && with_sound_)) return true;
    if (!package_->read_data(block, data_)) return true;  // the rest is still worth seeing
    const auto format = std::bit_cast<VIDDATFMT>(uint32_t{stored.format});
    STREAMHDR header{};
    SetVidStrmHdr(&header, ZNGUID{stored.codec}, format.resolution, format.pixel_format,
                  stored.frame_kind, kStrmBlock, direction, stored.time, 0, stored.data_length, 0);
    header.kind = stored.kind;
    header.watermark = stored.watermark;
    if (picture) resolution_ = format.resolution;
    return push(run, camera_, header, data_.data());
}

}  // namespace zn
