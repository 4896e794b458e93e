#include "client/media/backup/native/native_writer.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "client/media/backup/backup_files.h"
#include "client/media/backup/native/native_reader.h"
#include "common/files/fs.h"
#include "common/time/utime.h"
#include "media/base/stream_header.h"
#include "platform/files/path_parts.h"
#include "store/blockdb/catalogue/identity.h"
#include "store/blockdb/catalogue/schema_file.h"
#include "store/recdb/recording/writer.h"
#include "store/recdb/recording_database.h"

namespace zn {
namespace {

constexpr uint32_t kForWriting = 0x100 | kOpenCatalogue | kOpenRecording;
constexpr int kCopying = 1;
constexpr uint64_t kCdCapacity = 650 << 20, kDvdCapacity = uint64_t{4} << 30;
constexpr utime kLongestPauseInASpan = kMinute;

// The kind of recording that a block belongs to. 0 when the block has features, but none that tells
// the kind.
uint32_t record_type(const STREAMHDR& block, uint32_t last_type) {
    if (!GetStrmFtr(&block)) return kRecContinuous;
    const uint8_t* payload;
    int32_t length;
    sfit kind;
    uint32_t type;
    if (!GetStrmFtrItemByIndex(&block, FindStrmFtrItem(&block, kFtrRecordType), &payload, &length,
                               &kind) ||
        length < int{sizeof type}) {
        return 0;
    }
    std::memcpy(&type, payload, sizeof type);
    return type ? type : last_type;
}

FrameKind stored_kind(int16_t frame_kind) {
    constexpr FrameKind kKinds[] = {kFrameAlone, kFrameKey, kFrameDependent, kFrameDependentToo};
    return frame_kind >= 0 && frame_kind < std::ssize(kKinds) ? kKinds[frame_kind] : kFrameAlone;
}

const uint8_t* data_of(const STREAMHDR& block) {
    return reinterpret_cast<const uint8_t*>(&block + 1);
}

void end_recording(ZNBWrite& writer) {
    writer.EndType(-1);
    writer.CloseAudioSpan();
}

}  // namespace

uint64_t native_capacity(uint32_t medium, uint64_t free, uint64_t job_size) {
    if (medium == kBakCd && free > kCdCapacity) return kCdCapacity;
    if (medium == kBakDvd && free > kDvdCapacity) return kDvdCapacity;
    return medium >= kBakRemovable && medium <= kBakTape ? std::min(free, job_size) : free;
}

int MdBakZnbw::InitBackup(const BakupItem& job, int) {
    job_ = &job;
    if (job.native.is_backup_server) return 1;
    if (!PrepareDB()) return 0;
    for (uint32_t number = 0; number < cameras_.size(); ++number) {
        if (job.cameras >> number & 1)
            engine_->CreateWriter({.channel = number}, &cameras_[number].writer, kCopying);
    }
    return 1;
}

bool MdBakZnbw::PrepareDB() {
    const auto create = std::make_unique<tagZNBCreate>();
    StorageEntry& storage = create->block.storages[0];
    const std::u16string& path = job_->path.str();
    if (!job_->native.size || path.copy(storage.path, std::size(storage.path) - 1) < path.size() ||
        !fs_mak_dir(path.c_str())) {
        return false;
    }
    const std::optional<uint64_t> free = free_space(path);
    if (!free) return false;
    storage.size = native_capacity(job_->medium, *free, job_->native.size);
    create->channels = cameras_.size();
    create->block.count = 1;
    guid_gen(&create->block.database_id);
    GetBDBGUID(kAnyKind, create->block.database_id.Data4);
    if (CreateZNB(create.get(), kAnyKind) != kStoreOk) return false;

    const auto open = std::make_unique<tagZNBOpen>();
    open->flags = kForWriting;
    open->count = 1;
    open->storages[0] = storage;
    if (OpenZNB(open.get(), &engine_, kAnyKind, 0, 0) != kStoreOk) {
        CloseZnbFile();
        return false;
    }
    engine_->SetCoreHold(1);
    return true;
}

int MdBakZnbw::InsertBakup(int32_t number, const STREAMHDR& block) {
    if (number < 0 || number >= std::ssize(cameras_) || !cameras_[number].writer) return 0;
    Camera& camera = cameras_[number];
    const uint32_t type = record_type(block, camera.last_type);
    if (type == 0) {
        end_recording(*camera.writer);
        return 1;
    }
    return block.kind == kStrmAudio ? InsertBakupAudio(camera, block)
                                    : InsertBakupFrame(number, block, type);
}

bool MdBakZnbw::InsertBakupAudio(Camera& camera, const STREAMHDR& block) const {
    if (!(job_->native.record_types & kRecAudio) || camera.left_out) return true;
    const tagZNBFRAME sound{.time = block.time,
                            .audio = block.audio,
                            .audio_codec = block.codec,
                            .audio_data = data_of(block),
                            .audio_length = static_cast<uint32_t>(block.data_length),
                            .type = kRecAudio};
    // A block that is no sound is passed over; one that the drive does not take is a failure.
    const uint32_t result = camera.writer->WriteAudio(&sound);
    return result == kStoreOk || result == kStoreBadArgument;
}

bool MdBakZnbw::InsertBakupFrame(int32_t number, const STREAMHDR& block, uint32_t type) {
    Camera& camera = cameras_[number];
    const bool wanted = type & job_->native.record_types;
    if (!std::exchange(camera.left_out, !wanted) && !wanted) camera.writer->EndSpans();
    if (!wanted) return true;

    if (type & kRecPrealarm) type = kRecPrealarm;
    if (camera.last_time && block.time > camera.last_time + kLongestPauseInASpan)
        camera.writer->EndSpans();
    // Between continuous and event recording, the recording ends here. Between two kinds of events,
    // ZNBWrite itself ends the span.
    const uint32_t last_type = std::exchange(camera.last_type, type);
    if (camera.last_time && (type == kRecContinuous) != (last_type == kRecContinuous))
        end_recording(*camera.writer);

    const tagZNBFRAME picture{.time = block.time,
                              .kind = stored_kind(block.frame_kind),
                              .word = static_cast<uint32_t>(block.watermark),
                              .video = block.video,
                              .codec = block.codec,
                              .data = data_of(block),
                              .length = static_cast<uint32_t>(block.data_length),
                              .type = type,
                              .sources = static_cast<uint64_t>(number)};
    if (camera.writer->WriteFrame(&picture) != kStoreOk) return false;
    camera.last_time = block.time;
    if (block.time >= job_->start) copied_cameras_ |= uint64_t{1} << number;
    return true;
}

void MdBakZnbw::CloseZnbFile() {
    for (Camera& camera : cameras_) {
        if (camera.writer) engine_->CloseWriter(std::exchange(camera.writer, nullptr));
    }
    CloseZNB(std::exchange(engine_, nullptr));
}

// Whether the backup that was just closed can be opened, because closing itself tells of no
// failure. The schema is marked as closed only when all recordings are on the drive. Looking for
// each camera's last picture shows whether the timelines are there, too: without its timeline, the
// picture is not found.
bool MdBakZnbw::opens_again() const {
    const std::optional<StoredSchema> schema = read_schema(job_->path.str());
    MdBakZnbr reader;
    if (!schema || !schema->intact || schema->image.open ||
        !reader.InitZnbRead(job_->cameras, job_->path)) {
        return false;
    }
    for (int32_t number = 0; number < std::ssize(cameras_); ++number) {
        const utime last = cameras_[number].last_time;
        tagZNBFRAME found;
        if (last && !reader.GetFrameByTime(number, last, 1, &found, nullptr, 0)) return false;
    }
    return true;
}

int MdBakZnbw::StopBackup() {
    CloseZnbFile();
    const tagBakZnbParam& native = job_->native;
    if (!native.viewer_source.empty() && fs_is_exist(native.viewer_source)) {
        const std::u16string copy =
            platform::folder_of(job_->path.str()) + native.viewer_name.str();
        if (!fs_cpy_file(native.viewer_source, copy.c_str()) || !flush_file(copy)) return 0;
    }
    // A backup without a picture has failed. That happens also when all recordings were of kinds
    // that the job does not want.
    return std::ranges::any_of(cameras_, &Camera::last_time) && opens_again();
}

}  // namespace zn
