// Plays one camera: finds a time, then gives pictures one after the other in either direction. When
// it plays forwards, it also gives the sound that belongs to them.
//
// Calls may come from any thread. Results are those of results.h; what a frame points to is good
// until the next call.
#pragma once

#include "store/recdb/playback/span_walk.h"
#include "store/recdb/recording_database.h"

namespace zn {

class ZNBReader {
 public:
    ZNBReader(const BDBEngine& engine, uint32_t channel, ChannelTables tables);
    ZNBReader(const ZNBReader&) = delete;
    ZNBReader& operator=(const ZNBReader&) = delete;

    uint32_t GetChannel() const { return channel_; }
    // Names storages whose timelines are read besides those that the engine has open at the time.
    void SetStorages(const tagZNBOpen& open);

    // --- Playing
    // Reads the picture at the time, or the nearest one after it (`forward`) or before it. Looks
    // backwards only in recordings that reach into the day of that time. kStoreNothingThere when
    // there is none. `keep_audio` keeps the piece of sound that was read ahead.
    uint32_t ReadVideo(tagZNBFRAME* frame, utime time, int forward, int keep_audio);
    // Reads the next picture. When playing forwards, `with_audio` makes it also read the next piece
    // of sound, if that has begun by the time of the picture. Otherwise `audio` gets the length 0.
    // kStoreAtEnd after the last picture; kStoreAtStart at the beginning of the recordings that
    // reach into the day.
    uint32_t ReadNextVideo(tagZNBFRAME* frame, tagZNBFRAME* audio, int forward, int with_audio);
    // Goes back to the key frame that the picture needs, to play from there.
    uint32_t ReadKeyFrameOf(tagZNBFRAME* frame);
    // Reads a further piece of sound that had begun by the last picture that ReadNextVideo gave,
    // because several may begin between two pictures. 0, or kStoreNothingThere when there is none.
    uint32_t ReadMoreSound(tagZNBFRAME* audio);
    // For playing backwards: kStoreAtStart when all recordings of the day begin after the picture,
    // otherwise 0. For playing forwards: always 0.
    uint32_t HasItemAround(const tagZNBFRAME& frame, int forward);

    // Whether playing forward has missed a picture or a piece of sound that was recorded up to that
    // time, because it could not be read or was deleted meanwhile. Each ReadVideo forgets what was
    // missed before.
    bool HasMissed(utime up_to);
    // The time of the first picture or piece of sound that was missed, or 0. From now on, only what
    // is missed later counts.
    utime TakeMissed(utime up_to);

    // --- The same in single steps
    uint32_t SeekVideo(utime time, int forward);
    uint32_t SeekVideoRecord(int64_t number, utime time);
    uint32_t StepVideo(int forward);
    uint32_t StepVideoTable(int forward);  // from key frame to key frame
    uint32_t GetVideoInfo(tagZNBFRAME* frame);
    uint32_t SeekAudio(utime time);
    uint32_t StepAudio(int forward);
    uint32_t ReadAudio(tagZNBFRAME* audio);

    // --- Closing: the reader may go on with a new time.
    void CloseVideo();
    void CloseAudio();

    // What was recorded between two times: the bytes of pictures and sound, the number of pictures,
    // and the size of the first or the last picture, whichever is larger. Bytes and number are
    // those of these `kinds` (RecordKind) only. Afterwards the reader stands elsewhere.
    uint32_t GetRangeSize(utime from, utime to, int64_t* bytes, SIZE* size, uint32_t* count,
                          uint32_t kinds = ~0u);
    // The file that is being read; null without one.
    const char16_t* GetCurrentPath(uint32_t* storage_id);

 private:
    struct Sound {
        tagZNBFRAME frame;
        std::vector<uint8_t> data;
    };

    void LoadTimeline(utime day);
    uint32_t TakePicture(tagZNBFRAME* frame);
    void LearnFormat(BDBTableReader& table, int64_t key_number);
    void ReadAhead();
    void PairSound(tagZNBFRAME* audio);

    const BDBEngine& engine_;
    const uint32_t channel_;
    Cs lock_;  // guards the rest
    std::vector<std::u16string> storages_;
    const ChannelTables tables_;
    TimelineSet timeline_;
    SpanWalk pictures_, sound_;

    // The format of the pictures, from the key frame that was needed last: only key frames tell it.
    const BDBTableReader* format_table_ = nullptr;
    int64_t format_number_ = 0;
    PictureStart format_;

    Sound waiting_;  // for its picture; when its time is 0, none waits
    Sound given_;
    utime heard_until_ = 0;  // the time of the last picture that was read with sound
};

}  // namespace zn
