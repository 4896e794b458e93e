#include "store/recdb/recording/writer.h"

#include <algorithm>
#include <bit>
#include <span>
#include <utility>

#include "common/time/utime.h"
#include "media/records/retention_units.h"
#include "store/blockdb/timeline/time_range_list.h"
#include "store/recdb/recording/retention.h"

namespace zn {

namespace {

// The tags of the tables that WriteFrame fills, in the order of their ids.
constexpr uint32_t kTags[] = {kTagFrame, kTagEvent, kTagCopied};

// In ms. Sound comes in pieces of about a second, so the first one may begin a little after its
// pictures. Up to this delay, both begin together on the timeline.
constexpr int64_t kSoundDelay = 700;

bool is_recorded(uint32_t result) { return result == kStoreOk || result == kStoreNewFile; }

// Fills a record's two fields, the second one from two pieces.
bool fill_record(BDBTableWriter& writer, uint32_t tag, utime time, const FrameHead& head,
                 std::span<const uint8_t> start, std::span<const uint8_t> data) {
    uint8_t* field = nullptr;
    const uint32_t length = static_cast<uint32_t>(start.size() + data.size());
    writer.SetRecordTime(time);
    writer.WriteField(0, tag, &head, sizeof(head));
    if (writer.WriteField(1, tag, nullptr, length) || writer.GetField(1, &field, nullptr)) {
        return false;
    }
    std::ranges::copy(data, std::ranges::copy(start, field).out);
    return true;
}

// A record without a picture would end every playback. It is refused before room is made for it.
bool has_picture(const tagZNBFRAME* frame) {
    return frame && frame->data && frame->length > 0 && frame->length <= kLargestRecord;
}

template <class Start>
std::span<const uint8_t> bytes_of(const Start& start) {
    return {reinterpret_cast<const uint8_t*>(&start), sizeof(start)};
}

}  // namespace

ZNBWrite::ZNBWrite(uint32_t channel, Tables tables, TableReader prealarm, int mode,
                   RecordClock clock)
    : channel_(channel),
      mode_(mode),
      tables_(std::move(tables)),
      clock_(clock),
      prealarm_reader_(std::move(prealarm)),
      prealarm_pictures_(table(kPrealarmTable)),
      prealarm_sound_(table(kAudioTable)) {}

ZNBWrite::~ZNBWrite() {
    ResetPrealarm();
    EndSpans();
}

utime ZNBWrite::GetLastTime() const {
    const CsGuard guard(lock_);
    return clock_.last_picture();
}

// --- Pictures -----------------------------------------------------------------------------------

uint32_t ZNBWrite::WriteFrame(const tagZNBFRAME* frame) {
    if (!has_picture(frame)) return kStoreBadArgument;
    const bool copying = mode_ == 1;
    uint32_t type = frame->type;
    if (type & kRecPrealarm) type = copying ? kRecPrealarm : type & ~kRecPrealarm;
    const uint32_t table_id = table_of_kind(type);
    if (table_id == 0 || table_id == kAudioTable) return kStoreMissing;

    CsGuard guard(lock_);
    BDBTableWriter& writer = table(table_id);
    // The pre-alarm buffer's sound file will be deleted with the buffer, so recording needs another
    // one.
    if (std::exchange(buffering_, false)) table(kAudioTable).OpenNewFile();
    if (pictures_.in_use && pictures_.kind != type) EndSpans();
    BeginEvent(type, frame->sources);

    const uint32_t result = copying ? uint32_t{kStoreOk} : MakeWay(writer, *frame);
    if (result == kStoreAllFull || result == kStoreTooSmall) {
        EndSpans();
        return result;
    }

    const ZNGUID storage = writer.GetCommitPlace().storage;
    const uint32_t written = WritePicture(table_id, kTags[table_id - kFrameTable], *frame);
    // When a drive fails, recording moves to another one in the middle of a span.
    const bool moved = storage != ZNGUID{} && writer.GetCommitPlace().storage != storage;
    if (!is_recorded(written) || moved) EndSpans();
    if (!is_recorded(written)) return written;
    // Sound is deleted with its pictures, so their files begin together.
    if (written == kStoreNewFile && table(kAudioTable).HasFile()) table(kAudioTable).OpenNewFile();
    if (pictures_.in_use) {
        pictures_.end = last_time_;
    } else {
        pictures_ = {.start = last_time_,
                     .end = last_time_,
                     .channel = channel_,
                     .in_use = 1,
                     .kind = type,
                     .sources = frame->sources};
        // Only the timeline tells which event it is: that must survive a crash.
        if (type != kRecContinuous) SaveSpans();
    }
    return std::exchange(span_refused_, false) ? uint32_t{kStoreRefused} : result;
}

// A copy keeps its times.
utime ZNBWrite::TimeOf(const tagZNBFRAME& picture) const {
    return mode_ == 1 ? picture.time : clock_.time_of_picture(picture.time);
}

bool ZNBWrite::HasNoPlace() const { return mode_ != 1 && table(kFrameTable).AreStoragesTooSmall(); }

uint32_t ZNBWrite::WritePicture(uint32_t table_id, uint32_t tag, const tagZNBFRAME& frame) {
    BDBTableWriter& writer = table(table_id);
    int64_t& key_number = key_numbers_[table_id - kFrameTable];
    writer.BeginRecord(frame.length + 1000);
    writer.SetRecordNumber(nullptr);
    writer.SetRecordWord(frame.word);
    if (is_key(frame.kind)) {
        writer.GetRecordNumber(&key_number);
        writer.SetKeyRecord(key_number);
    }
    const FrameHead head{.kind = frame.kind, .key_number = key_number, .value = frame.value};
    const PictureStart start{frame.video, frame.codec};
    const auto start_bytes = is_key(frame.kind) ? bytes_of(start) : std::span<const uint8_t>();
    const utime time = TimeOf(frame);
    if (!fill_record(writer, tag, time, head, start_bytes, {frame.data, frame.length})) {
        return kStoreBadArgument;
    }
    const uint32_t written = writer.CommitRecord(mode_ == 1 || is_key(frame.kind));
    // The picture was not taken, perhaps because of a bad time, which the clock must not follow.
    if (written == kStoreBadArgument || written == kStoreKeyDue) return written;
    last_time_ = time;
    clock_.take_picture(frame.time);
    return written;
}

// Prepares for a picture: moves to the storage that is current now, and overwrites old recordings
// when it must.
uint32_t ZNBWrite::MakeWay(BDBTableWriter& writer, const tagZNBFRAME& frame) {
    const uint32_t moved = FollowStorage(writer, is_key(frame.kind)) ? kStoreAdvanced : kStoreOk;
    if (last_time_ && TimeOf(frame) / kMinute != last_time_ / kMinute) {
        BeginMinute(writer, frame.time);
    }
    if (HasNoPlace()) return kStoreTooSmall;
    const uint32_t room = writer.RunOverwrite();
    if (room == kStoreAllFull) return room;
    return room == kStoreOverwritten ? moved | room : moved;
}

bool ZNBWrite::FollowStorage(BDBTableWriter& writer, bool key) {
    const bool moved_on = !writer.IsOtherDrive() && writer.AdvanceStorage();
    // A file must begin with a key frame, because the file before may be overwritten first.
    if (key && writer.IsOtherDrive()) {
        EndSpans();
        for (TableWriter& each : tables_) each->CloseFile();
    }
    return moved_on;
}

void ZNBWrite::BeginMinute(BDBTableWriter& writer, utime time) {
    uint16_t unit, count;
    // Months differ in length.
    if (writer.GetRetentionWords(&unit, &count) && unit == kKeepMonths) {
        writer.SetRetentionBase(retention_of_months(time, count));
    }
    writer.GetRetentionCut(channel_, time);
    SaveSpans();
}

// --- The seconds before an event ----------------------------------------------------------------

uint32_t ZNBWrite::WritePrealarm(const tagZNBFRAME* frame) {
    if (!has_picture(frame)) return kStoreBadArgument;
    if (pre_record_time_ <= 0) return kStoreOk;  // nothing is to be kept
    CsGuard guard(lock_);
    if (HasNoPlace()) return kStoreTooSmall;
    const utime time = TimeOf(*frame);
    const bool new_file = IsPrealarmExpired(frame->time);
    if (!std::exchange(buffering_, true)) EndSpans();
    if (new_file) {
        // Other cameras or programs may have filled the drive since the last event.
        table(kPrealarmTable).RunOverwrite();
        prealarm_pictures_.BeginFile();
        prealarm_file_begun_ = time;
        sound_file_due_ = true;
    }
    prealarm_pictures_.DeleteBefore(time - pre_record_time_);
    prealarm_sound_.DeleteBefore(time - pre_record_time_);

    const uint32_t written = WritePicture(kPrealarmTable, kTagPrealarm, *frame);
    if (!is_recorded(written)) return written;
    prealarm_pictures_.Extend(time);
    return new_file ? uint32_t{kStoreNewFile} : written;
}

int ZNBWrite::IsPrealarmExpired(utime time) const {
    CsGuard guard(lock_);
    if (pre_record_time_ <= 0) return 0;
    // When something else was recorded since the last buffered picture, a new file begins.
    // Otherwise that recording's sound would lie in a file of the buffer, and be deleted with it.
    return !buffering_ || prealarm_pictures_.empty() ||
           clock_.time_of_picture(time) - prealarm_file_begun_ > pre_record_time_;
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
    const bool with_sound = !prealarm_sound_.Keep(since).empty();
    const std::vector<PrealarmFiles::Span> kept = prealarm_pictures_.Keep(since);
    const utime first = FindPrealarmFrame(since);
    prealarm_file_begun_ = 0;
    for (const auto& [storage, start, end] : kept) {
        tagEXTTLItem pictures{.start = std::max(start, first),
                              .end = end,
                              .channel = channel_,
                              .in_use = 1,
                              .kind = type | kRecPrealarm,
                              .sources = uint64_t{1} << channel_};
        tagEXTTLItem sound = pictures;
        sound.kind = type | kRecAudio;
        sound.in_use = with_sound;
        WriteSpans(pictures, sound);
    }
}

// The time of the last pre-alarm frame at or before `time`.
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
    sound_file_due_ = true;
}

// --- Sound --------------------------------------------------------------------------------------

uint32_t ZNBWrite::WriteAudio(const tagZNBFRAME* frame) {
    if (!frame || !frame->audio_data || frame->audio_length == 0 ||
        frame->audio_length > kLargestRecord) {
        return kStoreBadArgument;
    }
    CsGuard guard(lock_);
    if (HasNoPlace()) return kStoreTooSmall;
    const utime time = mode_ == 1 ? frame->time : clock_.time_of_sound(frame->time);
    BDBTableWriter& writer = table(kAudioTable);
    // A piece of sound comes only when it has ended. So the first piece that comes after an event
    // may have begun during the event. It must not go into a file of the buffer, which will be
    // deleted.
    const bool buffered = buffering_ && time >= prealarm_file_begun_;
    if (buffered && std::exchange(sound_file_due_, false)) prealarm_sound_.BeginFile();
    writer.BeginRecord(frame->audio_length + 1000);
    writer.SetRecordNumber(nullptr);
    const SoundStart start{frame->duration, frame->audio_codec, frame->audio};
    if (!fill_record(writer, kTagAudio, time, {.value = 1}, bytes_of(start),
                     {frame->audio_data, frame->audio_length})) {
        return kStoreBadArgument;
    }
    const uint32_t written = writer.CommitRecordNoWait();
    if (!is_recorded(written)) return written;
    clock_.take_sound(frame->time);

    // A piece that began before the newest file of pictures still goes into the buffer's last file.
    if (buffered || prealarm_sound_.HasLastRecord()) prealarm_sound_.Extend(time);
    if (buffering_) return kStoreOk;
    if (!sound_.in_use) {
        sound_ = {.start = time, .channel = channel_, .in_use = 1, .kind = kRecAudio};
    }
    sound_.end = time;
    return kStoreOk;
}

// --- The end of a recording ---------------------------------------------------------------------

void ZNBWrite::SaveSpans() {
    if (pictures_.in_use && sound_.in_use) {
        if (sound_.start <= pictures_.start + kSoundDelay) sound_.start = pictures_.start;
        sound_.end = std::max(sound_.start, pictures_.end);
        sound_.kind = sound_kind_of(pictures_.kind);
    }
    WriteSpans(pictures_, sound_);
}

void ZNBWrite::WriteSpans(const tagEXTTLItem& pictures, const tagEXTTLItem& sound) {
    std::vector<tagEXTTLItem> spans;
    for (const tagEXTTLItem& span : {pictures, sound}) {
        if (!span.in_use) continue;
        // Lets readers see the records first, because they must find what the timeline promises.
        table(table_of_kind(span.kind)).UpdateDescriptor();
        spans.push_back(span);
    }
    // Other results need no report here: the store itself tells of a failing drive, and saves the
    // spans when the drive is back.
    span_refused_ |= table(kFrameTable).WriteTimeline(spans) == kStoreRefused;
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

std::unique_lock<Cs> ZNBWrite::GoBackTo(utime time) {
    std::unique_lock held(lock_);
    EndSpans();
    ResetPrealarm();
    clock_.go_back_to(time);
    last_time_ = 0;
    return held;
}

void ZNBWrite::SyncTables() {
    CsGuard guard(lock_);
    SaveSpans();
}

// --- Before a picture is encoded ----------------------------------------------------------------

int ZNBWrite::NeedsKeyFrame(uint32_t size, uint32_t type) const {
    const uint32_t id = table_of_kind(type);
    if (id == 0 || !table(id).HasFile() || table(id).GetFileSpan() < 0) return 1;
    return table(id).IsFileNearlyFull(size) || table(id).IsOtherDrive();
}

int ZNBWrite::IsDayChanged(utime before, utime now) {
    SYSTEMTIME a, b;
    utime_to_localstm(before, a);
    utime_to_localstm(now, b);
    return a.wDay != b.wDay || a.wMonth != b.wMonth || a.wYear != b.wYear;
}

}  // namespace zn
