// Encodes the pictures of one camera and gives them to its writer: decides which are key frames,
// and where one recording ends and the next begins. One thread at a time uses it.
#pragma once

#include <vector>

#include "server/engine/recording/capture/picture_queue.h"

namespace zn {

class Encoder;
class ZNBWrite;

struct RecordResult {
    enum Outcome {
        kSkipped,
        kRecorded,
        kStoreFull,
        kNoEncoder,
        kNotCreated,
        kNotEncoded,
        kNotWritten
    };
    Outcome outcome;
    uint32_t code = 0;  // the store's result, if the store was asked
};

class CameraRecorder {
 public:
    // An encoder may be null.
    CameraRecorder(ZNBWrite& writer, Encoder* record, Encoder* prealarm)
        : writer_(writer), record_(record), prealarm_(prealarm) {}

    // `work` is room for the encoded picture. All cameras share it.
    RecordResult Record(const CapturedPicture& picture, std::vector<uint8_t>& work);
    // Ends the recordings of pictures and sound and closes their files. Empties the pre-alarm
    // buffer.
    void Close();
    void ForceKeyFrame() { key_due_ = true; }
    // Sets how long pictures stay in the pre-alarm buffer. With 0 it takes no more, and what it
    // holds stays as long as before.
    void SetPreRecordTime(int64_t ms);

    uint32_t type() const { return type_; }
    ZNBWrite& writer() const { return writer_; }

 private:
    void ChangeType(uint32_t type);
    bool Prepare(Encoder& encoder, uint16_t resolution, int quality);
    bool NeedsKeyFrame(const CapturedPicture& picture) const;
    RecordResult Write(const CapturedPicture& picture, Encoder& encoder, std::vector<uint8_t>& work,
                       int length);

    ZNBWrite& writer_;
    Encoder* const record_;
    Encoder* const prealarm_;
    uint32_t type_ = kRecNone;
    bool key_due_ = true;
    utime last_time_ = 0, key_time_ = 0;
    // How many ms new pictures stay in the pre-alarm buffer, and when the last picture for that
    // buffer came (in ms, by hqtime_now_ms).
    int64_t pre_record_time_ = 0, buffered_at_ = 0;
};

}  // namespace zn
