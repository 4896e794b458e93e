#include "client/media/backup/native/native_reader.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

#include "common/files/fs.h"
#include "media/base/stream_header.h"
#include "store/blockdb/catalogue/identity.h"
#include "store/recdb/playback/reader.h"
#include "store/recdb/queries/timeline_queries.h"

namespace zn {
namespace {

constexpr uint64_t kFirstCameras = 0xFFFF;
constexpr uint32_t kReadOnly = 0x100 | kOpenCatalogue;

}  // namespace

STREAMHDR picture_header(const tagZNBFRAME& frame, strmst state, strmdir direction) {
    STREAMHDR header{};
    SetVidStrmHdr(&header, frame.codec, frame.video, frame.kind, state, direction, frame.time,
                  frame.length, frame.length, 0);
    header.watermark = frame.word;
    return header;
}

STREAMHDR sound_header(const tagZNBFRAME& frame, strmdir direction) {
    STREAMHDR header{};
    SetAudStrmHdr(&header, frame.audio_codec, frame.audio, kStrmBlock, direction, frame.time,
                  frame.audio_length, frame.audio_length, 0);
    return header;
}

int MdBakZnbr::IsZnbPath(const char16_t* folder) {
    return folder && *folder && fs_is_exist(platform::format(u"%s\\dbschema.dat", folder).c_str());
}

int MdBakZnbr::CreateZnbReader(const char16_t* folder, int64_t cameras) {
    return open(folder, cameras < 0 ? kFirstCameras : cameras);
}

int MdBakZnbr::InitZnbRead(uint64_t cameras, const char16_t* folder) {
    return cameras && open(folder, cameras);
}

int MdBakZnbr::open(const char16_t* folder, uint64_t cameras) {
    CsGuard guard(lock_);
    ReleaseZnbRead();
    const std::u16string path = folder ? folder : u"";
    const auto storages = std::make_unique<tagZNBOpen>();
    char16_t(&place)[256] = storages->storages[0].path;
    if (path.empty() || path.copy(place, std::size(place) - 1) < path.size()) return 0;
    storages->flags = kReadOnly;
    storages->count = 1;
    const uint32_t result = OpenZNB(storages.get(), &engine_, kAnyKind, 0, 0);
    if (!engine_) return 0;
    path_ = path;
    cameras &= engine_->GetChannelMask();
    const auto create =
        result == kStoreOldVersion ? &ZNBEngine::CreateFullReader : &ZNBEngine::CreateReader;
    for (uint32_t camera = 0; camera < kCameras; ++camera) {
        ZNBReader* made = nullptr;
        if (!(cameras >> camera & 1) || (engine_->*create)({.channel = camera}, &made)) continue;
        made->SetStorages(*storages);
        readers_[camera] = made;
    }
    return 1;
}

void MdBakZnbr::ReleaseZnbRead() {
    CsGuard guard(lock_);
    CloseZNB(std::exchange(engine_, nullptr));
    readers_ = {};
    path_.clear();
}

ZnStringW MdBakZnbr::GetZnbPath() {
    CsGuard guard(lock_);
    return path_;
}

uint64_t MdBakZnbr::GetCambit() {
    CsGuard guard(lock_);
    uint64_t cameras = 0;
    for (int camera = 0; camera < kCameras; ++camera)
        cameras |= uint64_t{!!reader(camera)} << camera;
    return cameras;
}

uint32_t MdBakZnbr::GetLayoutCountByBakZnbr() {
    CsGuard guard(lock_);
    const uint64_t recorded = GetLayoutCountByZNBInterface(engine_);
    if (!recorded) return 16;
    const int highest = std::bit_width(recorded) - 1;
    return highest < 5 ? 4 : highest < 9 ? 9 : highest < 17 ? 16 : 36;
}

ZNBReader* MdBakZnbr::reader(int32_t camera) {
    return camera >= 0 && camera < kCameras ? readers_[camera] : nullptr;
}

int MdBakZnbr::GetFrameByTime(int32_t camera, utime time, int forward, tagZNBFRAME* video,
                              tagZNBFRAME* audio, int) {
    CsGuard guard(lock_);
    if (audio) *audio = {};
    return time && reader(camera) && reader(camera)->ReadVideo(video, time, forward, 0) == kStoreOk;
}

int MdBakZnbr::GetFrameByTime(int32_t camera, utime time, int forward, STREAMHDR* video,
                              STREAMHDR* audio, int with_audio) {
    CsGuard guard(lock_);
    tagZNBFRAME frame;
    if (!video || !GetFrameByTime(camera, time, forward, &frame, nullptr, with_audio)) return 0;
    const int32_t capacity = video->capacity;
    if (frame.length > int64_t{capacity}) return 0;
    *video = picture_header(frame, kStrmBlock, forward ? kStrmForward : kStrmBackward);
    video->capacity = capacity;
    std::memcpy(video + 1, frame.data, frame.length);
    if (audio) audio->data_length = 0;
    return 1;
}

int MdBakZnbr::GetFrameNext(int32_t camera, int forward, tagZNBFRAME* video, tagZNBFRAME* audio,
                            int with_audio) {
    CsGuard guard(lock_);
    return reader(camera) &&
           reader(camera)->ReadNextVideo(video, audio, forward, with_audio) == kStoreOk;
}

int MdBakZnbr::GetMoreSound(int32_t camera, tagZNBFRAME* audio) {
    CsGuard guard(lock_);
    return reader(camera) && reader(camera)->ReadMoreSound(audio) == kStoreOk;
}

int MdBakZnbr::GetFrameById(int32_t camera, tagZNBFRAME* video, uint64_t number, utime time) {
    CsGuard guard(lock_);
    return reader(camera) && reader(camera)->SeekVideoRecord(number, time) == kStoreOk &&
           reader(camera)->GetVideoInfo(video) == kStoreOk;
}

// A camera that has lost all its files has no reader: then its timeline tells whether anything was
// recorded.
bool MdBakZnbr::HasMissed(int32_t camera, utime from, utime to) {
    CsGuard guard(lock_);
    return reader(camera) ? reader(camera)->HasMissed(to) : GetRecDay(camera, from, to);
}

int MdBakZnbr::for_readers(int32_t count, void (ZNBReader::*operation)()) {
    CsGuard guard(lock_);
    for (int camera = 0; camera < std::min(count, kCameras); ++camera) {
        if (reader(camera)) (reader(camera)->*operation)();
    }
    return count > 0;
}

int MdBakZnbr::StopFrame(int32_t count) { return for_readers(count, &ZNBReader::CloseVideo); }
int MdBakZnbr::StopAudio(int32_t count) { return for_readers(count, &ZNBReader::CloseAudio); }

int MdBakZnbr::GetRecPeriod(utime& first, utime& last) {
    GetRecordedPeriod(GetZnbPath().c_str(), first, last);
    return 1;
}

// A span that runs over midnight counts for both days.
int MdBakZnbr::GetRecDay(int32_t camera, utime from, utime to) {
    return std::ranges::any_of(GetTmlnInfo(camera, from, to), [&](const tagEXTTLItem& span) {
        return span.start < to && span.end >= from;
    });
}

std::vector<tagEXTTLItem> MdBakZnbr::GetTmlnInfo(int32_t camera, utime from, utime to) {
    uint32_t count = 0;
    tagEXTTLItem* items = nullptr;
    if (GetTimelineInfo(camera, GetZnbPath().c_str(), from, to, count, &items)) return {};
    std::vector<tagEXTTLItem> spans(items, items + count);
    ZNBDELETEA(items);
    return spans;
}

}  // namespace zn
