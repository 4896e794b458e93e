#include "store/recdb/playback/reader.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <utility>

#include "media/base/video_formats.h"
#include "platform/files/names.h"

namespace zn {

ZNBReader::ZNBReader(const BDBEngine& engine, uint32_t channel, ChannelTables tables)
    : engine_(engine),
      channel_(channel),
      tables_(std::move(tables)),
      pictures_(tables_, timeline_, false),
      sound_(tables_, timeline_, true) {}

void ZNBReader::SetStorages(const tagZNBOpen& open) {
    CsGuard guard(lock_);
    storages_.clear();
    for (uint32_t i = 0; i < std::min<uint32_t>(open.count, kMostStorages); i++) {
        storages_.push_back(path_of(open.storages[i]));
    }
}

void ZNBReader::LoadTimeline(utime day) {
    std::vector<std::u16string> folders = engine_.GetStorageFolders();
    for (const std::u16string& named : storages_) {
        const auto is_same = [&](const std::u16string& folder) {
            return platform::compare_names(folder, named) == 0;
        };
        if (!named.empty() && std::ranges::none_of(folders, is_same)) folders.push_back(named);
    }
    timeline_.LoadDay(folders, channel_, day);
}

// --- Playing ------------------------------------------------------------------------------------

static bool is_plausible(const tagZNBFRAME& frame) {
    const SIZE size = frame_size(frame.video.resolution);
    return frame.length > 0 && frame.length <= static_cast<uint32_t>(size.cx * size.cy * 3 / 2);
}

uint32_t ZNBReader::TakePicture(tagZNBFRAME* frame) {
    const uint32_t result = GetVideoInfo(frame);
    if (result != kStoreOk) pictures_.MissThis();
    return result;
}

uint32_t ZNBReader::ReadVideo(tagZNBFRAME* frame, utime time, int forward, int keep_audio) {
    if (!frame) return kStoreBadArgument;
    CsGuard guard(lock_);
    pictures_.ForgetMissed();
    sound_.ForgetMissed();
    if (uint32_t result = SeekVideo(time, forward)) return result;
    if (uint32_t result = TakePicture(frame)) return result;
    if (!forward && !is_plausible(*frame)) return kStoreNotFound;
    if (!keep_audio) {
        waiting_ = {};
        heard_until_ = 0;
    }
    return kStoreOk;
}

uint32_t ZNBReader::ReadNextVideo(tagZNBFRAME* frame, tagZNBFRAME* audio, int forward,
                                  int with_audio) {
    if (!frame) return kStoreBadArgument;
    CsGuard guard(lock_);
    if (audio) *audio = {};
    if (uint32_t result = StepVideo(forward)) return result;
    if (uint32_t result = TakePicture(frame)) return result;
    if (!with_audio) waiting_ = {};
    if (!with_audio || !forward || !audio) {
        heard_until_ = 0;
        return kStoreOk;
    }
    const utime before = std::exchange(heard_until_, frame->time);
    // When the previous picture was read, the sound after it may not have been on the timeline yet.
    // So the search begins just after that picture.
    const utime from = before ? before + 1 : heard_until_;
    if (waiting_.frame.time == 0 && SeekAudio(from) == kStoreOk) ReadAhead();
    PairSound(audio);
    return kStoreOk;
}

uint32_t ZNBReader::ReadMoreSound(tagZNBFRAME* audio) {
    if (!audio) return kStoreBadArgument;
    CsGuard guard(lock_);
    *audio = {};
    PairSound(audio);
    return audio->audio_length ? kStoreOk : kStoreNothingThere;
}

uint32_t ZNBReader::ReadKeyFrameOf(tagZNBFRAME* frame) {
    if (!frame) return kStoreBadArgument;
    CsGuard guard(lock_);
    if (uint32_t result = SeekVideoRecord(frame->key_number, frame->time)) return result;
    return GetVideoInfo(frame);
}

uint32_t ZNBReader::HasItemAround(const tagZNBFRAME& frame, int forward) {
    CsGuard guard(lock_);
    return forward || timeline_.Find(frame.time, false, false) ? kStoreOk : kStoreAtStart;
}

bool ZNBReader::HasMissed(utime up_to) {
    CsGuard guard(lock_);
    const utime first = std::min(pictures_.first_missed(), sound_.first_missed());
    return first != SpanWalk::kNever && first <= up_to;
}

utime ZNBReader::TakeMissed(utime up_to) {
    CsGuard guard(lock_);
    const utime first = std::min(pictures_.first_missed(), sound_.first_missed());
    pictures_.ForgetMissed();
    sound_.ForgetMissed();
    return first <= up_to ? first : 0;
}

// --- Pictures -----------------------------------------------------------------------------------

uint32_t ZNBReader::SeekVideo(utime time, int forward) {
    CsGuard guard(lock_);
    // A picture of exactly midnight may be the last one of the day before, so this loads that day.
    LoadTimeline(forward && time > 0 ? time - 1 : time);
    return pictures_.Seek(time, forward);
}

uint32_t ZNBReader::SeekVideoRecord(int64_t number, utime time) {
    CsGuard guard(lock_);
    return pictures_.SeekNumber(number, time);
}

uint32_t ZNBReader::StepVideo(int forward) {
    CsGuard guard(lock_);
    const uint32_t result = pictures_.Step(forward);
    if (result != kStoreAtEnd) return result;
    // More may have been recorded since the timeline was read.
    LoadTimeline(pictures_.span()->start);
    pictures_.Refresh();
    return pictures_.Step(forward);
}

uint32_t ZNBReader::StepVideoTable(int forward) {
    CsGuard guard(lock_);
    BDBTableReader* table = pictures_.table();
    return table ? table->StepRecord(forward ? kReadForward : kReadBackward) : kStoreMissing;
}

uint32_t ZNBReader::GetVideoInfo(tagZNBFRAME* frame) {
    CsGuard guard(lock_);
    BDBTableReader* table = pictures_.table();
    FrameHead head;
    if (!frame || !table || !read_frame_head(*table, &head)) return kStoreNotFound;
    *frame = {};
    table->GetReadNumber(&frame->number);
    table->GetReadTime(&frame->time);
    LearnFormat(*table, is_key(head.kind) ? frame->number : head.key_number);

    const uint32_t start_size = is_key(head.kind) ? sizeof(PictureStart) : 0;
    int64_t number = 0;
    table->GetReadNumber(&number);
    if (number != frame->number || table->GetReadField(1, &frame->data, &frame->length) ||
        frame->length <= start_size) {
        return kStoreNotFound;
    }
    frame->data += start_size;
    frame->length -= start_size;
    frame->key_number = head.key_number;
    frame->value = head.value;
    frame->kind = head.kind;
    frame->word = table->GetReadWord();
    frame->video = format_.format;
    frame->codec = format_.codec;
    frame->type = pictures_.span()->kind;
    return kStoreOk;
}

// Takes the format from the key frame, and comes back. When the key frame is gone, the format stays
// as it was.
void ZNBReader::LearnFormat(BDBTableReader& table, int64_t key_number) {
    if (format_table_ == &table && format_number_ == key_number) return;
    format_table_ = &table;
    format_number_ = key_number;
    int64_t number = 0;
    utime time = 0;
    table.GetReadNumber(&number);
    table.GetReadTime(&time);

    const uint8_t* data;
    uint32_t length;
    const bool here = number == key_number || table.SeekNumber(key_number, time, 0) == kStoreOk;
    if (here && table.GetReadField(1, &data, &length) == kStoreOk && length >= sizeof(format_)) {
        memcpy(&format_, data, sizeof(format_));
    }
    if (number != key_number) table.SeekNumber(number, time, 0);
}

void ZNBReader::CloseVideo() {
    CsGuard guard(lock_);
    for (const TableReader* table :
         {&tables_.frame, &tables_.event, &tables_.prealarm, &tables_.alarm, &tables_.motion}) {
        if (*table) (*table)->CloseReadFile();
    }
    pictures_.Stop();
    timeline_.Clear();
}

const char16_t* ZNBReader::GetCurrentPath(uint32_t* storage_id) {
    CsGuard guard(lock_);
    return pictures_.table() ? pictures_.table()->GetReadPath(storage_id) : nullptr;
}

// --- Sound --------------------------------------------------------------------------------------

uint32_t ZNBReader::SeekAudio(utime time) {
    CsGuard guard(lock_);
    waiting_ = {};
    return sound_.Seek(time, true);
}

uint32_t ZNBReader::StepAudio(int forward) {
    CsGuard guard(lock_);
    return sound_.Step(forward);
}

uint32_t ZNBReader::ReadAudio(tagZNBFRAME* audio) {
    CsGuard guard(lock_);
    BDBTableReader* table = sound_.table();
    SoundStart start;
    if (!audio || !table) return kStoreMissing;
    *audio = {};
    if (table->GetReadField(1, &audio->audio_data, &audio->audio_length) ||
        audio->audio_length <= sizeof(start)) {
        return kStoreNotFound;
    }
    memcpy(&start, audio->audio_data, sizeof(start));
    table->GetReadTime(&audio->time);
    audio->audio_data += sizeof(start);
    audio->audio_length -= sizeof(start);
    audio->duration = start.duration;
    audio->audio = start.format;
    audio->audio_codec = start.codec;
    audio->type = sound_.span()->kind;
    return kStoreOk;
}

void ZNBReader::ReadAhead() {
    waiting_ = {};
    if (ReadAudio(&waiting_.frame) != kStoreOk) return sound_.MissThis();
    const tagZNBFRAME& frame = waiting_.frame;
    waiting_.data.assign(frame.audio_data, frame.audio_data + frame.audio_length);
}

void ZNBReader::PairSound(tagZNBFRAME* audio) {
    if (waiting_.frame.time == 0 || waiting_.frame.time > heard_until_) return;
    given_ = std::move(waiting_);
    given_.frame.audio_data = given_.data.data();
    *audio = given_.frame;
    waiting_ = {};
    if (StepAudio(1) == kStoreOk) ReadAhead();
}

void ZNBReader::CloseAudio() {
    CsGuard guard(lock_);
    if (tables_.audio) tables_.audio->CloseReadFile();
    sound_.Stop();
    waiting_ = {};
}

// --- Sizes --------------------------------------------------------------------------------------

uint32_t ZNBReader::GetRangeSize(utime from, utime to, int64_t* bytes, SIZE* size, uint32_t* count,
                                 uint32_t kinds) {
    CsGuard guard(lock_);
    *bytes = 0;
    *size = {};
    *count = 0;
    LoadTimeline(0);
    for (const bool sound : {false, true}) {
        const std::vector<tagEXTTLItem> spans = timeline_.CopyRange(from, to, sound);
        if (spans.empty() && !sound) return kStoreNotFound;
        // Measures successive spans of a table in one run, because the disk has to seek at each end
        // of a run. A run ends only at a span of the same table whose kind isn't in `kinds`.
        std::map<BDBTableReader*, Stretch> runs;
        const auto measure = [&](BDBTableReader* table, const Stretch& run) {
            uint32_t records = 0;
            if (!run.empty()) *bytes += table->ScanSize(run.from, run.to, &records);
            if (!sound) *count += records;
        };
        for (const tagEXTTLItem& span : spans) {
            BDBTableReader* table = tables_.Find(span.kind);
            if (!table) continue;
            const Stretch part{std::max(from, span.start), std::min(to, span.end)};
            if (table == tables_.prealarm.get()) {
                // Pre-alarm files also hold pictures that were buffered too long before the event,
                // so only the span's share of the file counts.
                uint32_t records = 0;
                if (span.kind & kinds) *bytes += table->EstimateSize(part.from, part.to, &records);
                *count += records;
            } else if (span.kind & kinds) {
                runs[table].add(part);
            } else {
                measure(table, std::exchange(runs[table], {}));
            }
        }
        for (const auto& [table, run] : runs) measure(table, run);
    }
    for (const bool forward : {true, false}) {
        tagZNBFRAME frame;
        if (ReadVideo(&frame, forward ? from : to, forward, 0) != kStoreOk) continue;
        const SIZE found = frame_size(frame.video.resolution);
        *size = {std::max(size->cx, found.cx), std::max(size->cy, found.cy)};
    }
    return kStoreOk;
}

}  // namespace zn
