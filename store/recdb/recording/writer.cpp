#include "store/recdb/recording/writer.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "common/time/utime.h"
#include "store/blockdb/timeline/time_range_list.h"
#include "store/recdb/recording/retention.h"

namespace zn {

namespace {

enum RecordTag : uint32_t {
    kTagCopied = 0,
    kTagFrame = 1,
    kTagEvent = 2,
    kTagPrealarm = 4,
    kTagAudio = 64
};

constexpr uint16_t kMonths = 4;  // a unit of the keep period

// Sound comes in pieces of about a second: the first one may begin this much after its pictures.
constexpr int64_t kSoundDelay = 700;

bool is_recorded(uint32_t result) { return result == kStoreOk || result == kStoreNewFile; }

char16_t drive_of(const BDBTableWriter& writer) {
    const char16_t* path = writer.GetFilePath();
    return path ? path[0] : 0;
}

}  // namespace

ZNBWrite::ZNBWrite(uint32_t channel, Tables tables, TableReader prealarm, int mode)
    : channel_(channel),
      mode_(mode),
      tables_(std::move(tables)),
      prealarm_reader_(std::move(prealarm)),
      prealarm_pictures_(table(kPrealarmTable)),
      prealarm_sound_(table(kAudioTable)) {}

ZNBWrite::~ZNBWrite() {
    ResetPrealarm();
    EndSpans();
}

// --- Pictures -----------------------------------------------------------------------------------

uint32_t ZNBWrite::WriteFrame(const tagZNBFRAME* frame) {
    if (!frame) return kStoreBadArgument;
    const bool copying = mode_ == 1;
    uint32_t type = frame->type;
    if (type & kSpanPrealarm) type = copying ? kSpanPrealarm : type & ~kSpanPrealarm;
    const uint32_t table_id = table_of_kind(type);
    if (table_id == 0 || table_id == kAudioTable) return kStoreMissing;

    CsGuard guard(lock_);
    BDBTableWriter& writer = table(table_id);
    buffering_ = false;
    if (pictures_.in_use && pictures_.kind != type) EndSpans();
    BeginEvent(type, frame->sources);

    uint32_t result = kStoreOk;
    if (!copying) {
        if (FollowStorage(writer)) result |= kStoreAdvanced;
        if (last_time_ && frame->time / kMinute != last_time_ / kMinute) {
            BeginMinute(writer, frame->time);
        }
        const uint32_t room = writer.RunOverwrite();
        if (room == kStoreAllFull) return room;
        if (room == kStoreOverwritten) result |= room;
    }

    const uint32_t tag = table_id == kFrameTable   ? kTagFrame
                         : table_id == kEventTable ? kTagEvent
                                                   : kTagCopied;
    const char16_t drive = drive_of(writer);
    const uint32_t written = WritePicture(table_id, tag, *frame);
    // A failing drive is left in the middle of a recording.
    if (!is_recorded(written) || (drive && drive_of(writer) != drive)) EndSpans();
    if (!is_recorded(written)) return written;
    // Sound is deleted with its pictures, so their files begin together.
    if (written == kStoreNewFile && table(kAudioTable).HasFile()) table(kAudioTable).OpenNewFile();
    if (!pictures_.in_use) {
        pictures_ = {.start = frame->time,
                     .channel = channel_,
                     .in_use = 1,
                     .kind = type,
                     .sources = frame->sources};
    }
    pictures_.end = frame->time;
    return result;
}

uint32_t ZNBWrite::WritePicture(uint32_t table_id, uint32_t tag, const tagZNBFRAME& frame) {
    if (!frame.data || frame.length > kLargestRecord) return kStoreBadArgument;
    BDBTableWriter& writer = table(table_id);
    int64_t& key_number = key_numbers_[table_id - kFrameTable];
    const uint32_t start_size = is_key(frame.kind) ? sizeof(PictureStart) : 0;

    writer.BeginRecord(frame.length + 1000);
    writer.SetRecordNumber(nullptr);
    if (is_key(frame.kind)) {
        writer.GetRecordNumber(&key_number);
        writer.SetKeyRecord(key_number);
    }
    writer.SetRecordTime(frame.time);
    writer.SetRecordWord(frame.word);
    const FrameHead head{.kind = frame.kind, .key_number = key_number, .value = frame.value};
    writer.WriteField(0, tag, &head, sizeof(head));
    uint8_t* field = nullptr;
    if (writer.WriteField(1, tag, nullptr, start_size + frame.length) ||
        writer.GetField(1, &field, nullptr)) {
        return kStoreBadArgument;
    }
    const PictureStart start{frame.video, frame.codec};
    memcpy(field, &start, start_size);
    memcpy(field + start_size, frame.data, frame.length);
    last_time_ = frame.time;
    return writer.CommitRecord();
}

bool ZNBWrite::FollowStorage(BDBTableWriter& writer) {
    // Another camera may have been the first to move on.
    const bool behind = writer.IsOtherDrive();
    if (!behind && !writer.AdvanceStorage()) return false;
    EndSpans();
    for (TableWriter& each : tables_) each->CloseFile();
    return !behind;
}

void ZNBWrite::BeginMinute(BDBTableWriter& writer, utime time) {
    uint16_t unit, count;
    if (writer.GetRetentionWords(&unit, &count) && unit == kMonths) {
        writer.SetRetentionBase(retention_of_months(time, count));
    }
    writer.GetRetentionCut(channel_, time);
    SaveSpans();
}

// --- The seconds before an event ----------------------------------------------------------------

uint32_t ZNBWrite::WritePrealarm(const tagZNBFRAME* frame) {
    if (!frame) return kStoreBadArgument;
    CsGuard guard(lock_);
    if (!buffering_) EndSpans();
    buffering_ = true;

    const bool new_file = prealarm_pictures_.empty() || IsPrealarmExpired(frame->time);
    if (new_file) {
        prealarm_pictures_.BeginFile();
        prealarm_sound_.BeginFile();
        prealarm_file_begun_ = frame->time;
    }
    prealarm_pictures_.DeleteBefore(frame->time - pre_record_time_);
    prealarm_sound_.DeleteBefore(frame->time - pre_record_time_);

    const uint32_t written = WritePicture(kPrealarmTable, kTagPrealarm, *frame);
    if (!is_recorded(written)) return written;
    prealarm_pictures_.Extend(frame->time);
    return new_file ? uint32_t{kStoreNewFile} : written;
}

int ZNBWrite::IsPrealarmExpired(utime time) const {
    CsGuard guard(lock_);
    return prealarm_file_begun_ > 0 && time - prealarm_file_begun_ > pre_record_time_;
}

void ZNBWrite::SetSourcePreTime(uint32_t kind, int source, int64_t seconds) {
    CsGuard guard(lock_);
    pre_times_[{kind, source}] = seconds;
}

void ZNBWrite::BeginEvent(uint32_t type, uint64_t sources) {
    if (prealarm_pictures_.empty()) return;
    const int source = std::bit_width(static_cast<uint32_t>(sources)) - 1;
    const auto seconds = pre_times_.find({type, source});
    if (seconds == pre_times_.end() || seconds->second == 0) return;

    const utime since = last_time_ - seconds->second * kSecond;
    const PrealarmFiles::Span pictures = prealarm_pictures_.Keep(since);
    const PrealarmFiles::Span sound = prealarm_sound_.Keep(since);
    prealarm_file_begun_ = 0;
    if (pictures.end == 0) return;
    tagEXTTLItem span{.start = std::max(pictures.start, FindPrealarmFrame(since)),
                      .end = pictures.end,
                      .channel = channel_,
                      .in_use = 1,
                      .kind = type | kSpanPrealarm,
                      .sources = uint64_t{1} << channel_};
    tagEXTTLItem sound_span = span;
    sound_span.kind = type | kSpanAudio;
    sound_span.in_use = sound.end != 0;
    WriteSpans(span, sound_span);
}

// The time of the last frame at or before a time.
utime ZNBWrite::FindPrealarmFrame(utime time) {
    utime found = 0;
    if (prealarm_reader_ && prealarm_reader_->SeekTime(time, kReadBackward) == kStoreOk) {
        prealarm_reader_->GetReadTime(&found);
    }
    if (prealarm_reader_) prealarm_reader_->CloseReadFile();
    return found;
}

void ZNBWrite::ResetPrealarm() {
    CsGuard guard(lock_);
    prealarm_pictures_.DeleteAll();
    prealarm_sound_.DeleteAll();
    prealarm_file_begun_ = 0;
}

// --- Sound --------------------------------------------------------------------------------------

uint32_t ZNBWrite::WriteAudio(const tagZNBFRAME* frame) {
    if (!frame || !frame->audio_data || frame->audio_length > kLargestRecord) {
        return kStoreBadArgument;
    }
    CsGuard guard(lock_);
    BDBTableWriter& writer = table(kAudioTable);
    const FrameHead head{.value = 1};
    const SoundStart start{frame->duration, frame->audio_codec, frame->audio};
    writer.BeginRecord(frame->audio_length + 1000);
    writer.SetRecordNumber(nullptr);
    writer.SetRecordTime(frame->time);
    writer.WriteField(0, kTagAudio, &head, sizeof(head));
    uint8_t* field = nullptr;
    if (writer.WriteField(1, kTagAudio, nullptr, sizeof(start) + frame->audio_length) ||
        writer.GetField(1, &field, nullptr)) {
        return kStoreBadArgument;
    }
    memcpy(field, &start, sizeof(start));
    memcpy(field + sizeof(start), frame->audio_data, frame->audio_length);
    const uint32_t written = writer.CommitRecordNoWait();
    if (!is_recorded(written)) return written;

    if (buffering_) {
        prealarm_sound_.Extend(frame->time);
        return kStoreOk;
    }
    if (!sound_.in_use) {
        sound_ = {.start = frame->time, .channel = channel_, .in_use = 1, .kind = kSpanAudio};
    }
    sound_.end = frame->time;
    return kStoreOk;
}

// --- The end of a recording ---------------------------------------------------------------------

void ZNBWrite::SaveSpans() {
    if (pictures_.in_use && sound_.in_use) {
        // On the timeline, sound begins and ends with its pictures.
        if (sound_.start <= pictures_.start + kSoundDelay) sound_.start = pictures_.start;
        sound_.end = std::max(sound_.start, pictures_.end);
        // A copied pre-alarm recording does not tell for which event it was.
        const bool unknown = pictures_.kind == kSpanPrealarm;
        sound_.kind = kSpanAudio | (unknown ? uint32_t{kSpanMotion} : pictures_.kind);
    }
    WriteSpans(pictures_, sound_);
}

void ZNBWrite::WriteSpans(const tagEXTTLItem& pictures, const tagEXTTLItem& sound) {
    std::vector<tagEXTTLItem> spans;
    if (pictures.in_use) spans.push_back(pictures);
    if (sound.in_use) spans.push_back(sound);
    if (!spans.empty()) table(kFrameTable).WriteTimeline(spans);
}

void ZNBWrite::EndSpans() {
    CsGuard guard(lock_);
    SaveSpans();
    pictures_ = sound_ = {};
}

void ZNBWrite::EndType(int32_t type) {
    CsGuard guard(lock_);
    EndSpans();
    for (uint32_t id : {kFrameTable, kEventTable}) {
        if (type < 0 || table_of_kind(type) == id) table(id).CloseFile();
    }
}

void ZNBWrite::CloseAudioSpan() {
    CsGuard guard(lock_);
    SaveSpans();
    sound_ = {};
    table(kAudioTable).CloseFile();
}

void ZNBWrite::FinishTables() {
    CsGuard guard(lock_);
    for (TableWriter& each : tables_) each->OpenNewFile();
}

void ZNBWrite::SyncTables() {
    CsGuard guard(lock_);
    SaveSpans();
    for (TableWriter& each : tables_) each->UpdateDescriptor();
}

// --- Before a picture is encoded ----------------------------------------------------------------

int ZNBWrite::NeedsKeyFrame(uint32_t size, uint32_t type) const {
    const uint32_t id = table_of_kind(type);
    return id == 0 || !table(id).HasFile() || table(id).IsFileNearlyFull(size);
}

int ZNBWrite::IsDayChanged(utime before, utime now) {
    SYSTEMTIME a, b;
    utime_to_localstm(before, a);
    utime_to_localstm(now, b);
    return a.wDay != b.wDay || a.wMonth != b.wMonth || a.wYear != b.wYear;
}

}  // namespace zn
