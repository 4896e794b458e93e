#include "server/engine/recording/writing/camera_recorder.h"

#include <cstdlib>

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "media/base/codec.h"
#include "media/image/watermark.h"
#include "store/blockdb/results.h"
#include "store/recdb/recording/writer.h"

namespace zn {

namespace {

constexpr utime kKeyFrameEvery = 2 * kSecond;
// After a longer gap a new span begins, so that the timeline does not show the gap as recorded.
constexpr utime kLongestGap = 3 * kSecond;

bool is_event(uint32_t type) { return type & kRecEvents; }

}  // namespace

RecordResult CameraRecorder::Record(const CapturedPicture& picture, std::vector<uint8_t>& work) {
    const RecordOrder& order = picture.order;
    ChangeType(picture.pixels ? order.type : kRecNone);
    const bool buffered = type_ == kRecPrealarm;
    if (type_ == kRecNone || (buffered && pre_record_time_ == 0)) return {RecordResult::kSkipped};
    if (buffered) buffered_at_ = hqtime_now_ms();
    Encoder* const encoder = buffered ? prealarm_ : record_;
    if (!encoder) return {RecordResult::kNoEncoder};
    if (!Prepare(*encoder, picture.resolution, order.quality)) return {RecordResult::kNotCreated};

    if (std::abs(picture.time - last_time_) > kLongestGap) {
        writer_.EndSpans();
        key_due_ = true;
    }
    const bool key = NeedsKeyFrame(picture);
    // Unless this picture reaches the store, the next one cannot depend on it.
    key_due_ = true;
    work.resize(std::max(work.size(), picture.bytes() + GetWmarkLen()));
    const auto record = [&](bool as_key) -> RecordResult {
        const int length = encoder->Encode(picture.pixels.get(), work.data(), as_key);
        if (length <= 0) return {RecordResult::kNotEncoded};
        return Write(picture, *encoder, work, length);
    };
    // The drive may fail with this very picture. Then the picture begins a file on another drive,
    // and must be a key frame.
    const RecordResult result = record(key);
    return result.code == kStoreKeyDue ? record(true) : result;
}

RecordResult CameraRecorder::Write(const CapturedPicture& picture, Encoder& encoder,
                                   std::vector<uint8_t>& work, int length) {
    const RecordOrder& order = picture.order;
    const bool marked = order.watermark && WmarkImg(work.data(), length, work.data() + length);
    const bool buffered = type_ == kRecPrealarm;
    const tagZNBFRAME frame{.time = picture.time,
                            .kind = static_cast<uint8_t>(1 << encoder.GetFrameType()),
                            .word = marked,
                            .video = {picture.resolution, kCapturedYvu},
                            .codec = encoder.GetTypeId(),
                            .data = work.data(),
                            .length = static_cast<uint32_t>(length + (marked ? GetWmarkLen() : 0)),
                            .type = type_,
                            .sources = is_event(type_) ? uint64_t{1} << order.source : 0};
    const uint32_t code = buffered ? writer_.WritePrealarm(&frame) : writer_.WriteFrame(&frame);
    if (code == kStoreAllFull) return {RecordResult::kStoreFull, code};

    if (code == kStoreKeyDue) return {RecordResult::kNotWritten, code};

    const uint32_t good = buffered ? uint32_t{kStoreNewFile} : kStoreAdvanced | kStoreOverwritten;
    // With kStoreRefused, the store has refused an earlier span, and not this picture.
    if (code & ~good && code != kStoreRefused) {
        buffered ? writer_.ResetPrealarm() : writer_.EndType(-1);
        return {RecordResult::kNotWritten, code};
    }
    last_time_ = picture.time;
    if (is_key(frame.kind)) key_time_ = picture.time;
    key_due_ = (code & kStoreNewFile) && !is_key(frame.kind);
    return {RecordResult::kRecorded, code};
}

void CameraRecorder::ChangeType(uint32_t type) {
    if (type == type_) return;
    if (is_event(type) && is_event(type_)) {
        writer_.EndSpans();
    } else if (type_ != kRecNone && type_ != kRecPrealarm) {
        writer_.EndType(type_);
    }
    type_ = type;
    key_due_ = true;
}

bool CameraRecorder::Prepare(Encoder& encoder, uint16_t resolution, int quality) {
    if (encoder.GetVidRslFmt() != resolution) {
        if (!encoder.Create(resolution)) return false;
        encoder.SetVal(Encoder::kUFirst, 1);
        key_due_ = true;
    }
    encoder.SetVal(Encoder::kQuality, quality);
    return true;
}

bool CameraRecorder::NeedsKeyFrame(const CapturedPicture& picture) const {
    if (key_due_ || picture.time - key_time_ > kKeyFrameEvery) return true;
    // Looks for a new day only when a minute begins: in every time zone, days begin with a minute.
    const bool new_minute = picture.time / kMinute != last_time_ / kMinute;
    if (new_minute && ZNBWrite::IsDayChanged(last_time_, picture.time)) return true;
    return type_ == kRecPrealarm ? writer_.IsPrealarmExpired(picture.time)
                                 : writer_.NeedsKeyFrame(picture.bytes(), type_);
}

void CameraRecorder::Close() {
    writer_.CloseAudioSpan();
    writer_.ResetPrealarm();
    writer_.EndType(-1);
    key_due_ = true;
}

void CameraRecorder::SetPreRecordTime(int64_t ms) {
    pre_record_time_ = ms;
    if (ms == 0) {
        // The pictures that were buffered before the schedule changed stay for as long as an event
        // could still need them.
        if (hqtime_now_ms() - buffered_at_ < writer_.GetPreRecordTime()) return;
        writer_.ResetPrealarm();
    }
    writer_.SetPreRecordTime(ms);
}

}  // namespace zn
