// Records one camera: its pictures, the seconds before an event, and its sound. It chooses the
// tables, follows the block database from file to file and from drive to drive, and keeps the
// timeline.
//
// Calls may come from any thread. Results are those of results.h. A picture with a time that the
// camera has already recorded is kept under a later time (record_clock.h).
#pragma once

#include <array>
#include <atomic>
#include <map>
#include <mutex>

#include "common/sync/cs.h"
#include "store/blockdb/formats.h"
#include "store/recdb/frame.h"
#include "store/recdb/recording/prealarm_files.h"
#include "store/recdb/recording/record_clock.h"
#include "store/recdb/table_handles.h"

namespace zn {

class ZNBWrite {
 public:
    // The channel's tables by their ids, from kFrameTable on.
    using Tables = std::array<TableWriter, 4>;

    // `prealarm` reads what the pre-alarm table holds. Mode as in ZNBEngine::CreateWriter.
    ZNBWrite(uint32_t channel, Tables tables, TableReader prealarm, int mode, RecordClock clock);
    // Calls ResetPrealarm and EndSpans.
    ~ZNBWrite();
    uint32_t GetChannel() const { return channel_; }
    utime GetLastTime() const;  // of the newest picture; 0: none

    // --- Recording. After a failure the next picture should be a key frame.
    // Records a picture of continuous or event recording. kStoreAllFull: there is no room, and
    // nothing may be overwritten. When the picture was recorded, the result is 0, or one or both of
    // these flags:
    //     kStoreAdvanced     recording moves on to the next storage, each camera at a key frame
    //     kStoreOverwritten  the oldest recordings were deleted for it
    // If a timeline has refused a span since the last picture, the result is kStoreRefused instead.
    uint32_t WriteFrame(const tagZNBFRAME* frame);
    // Writes a picture into the pre-alarm buffer, which keeps it for the pre-record time, and
    // longer if an event follows. kStoreNewFile when it began a new file.
    uint32_t WritePrealarm(const tagZNBFRAME* frame);
    uint32_t WriteAudio(const tagZNBFRAME* frame);

    // --- Before a picture is encoded: 1 when it should be a key frame
    // Whether a picture of `size` bytes would begin a new file.
    int NeedsKeyFrame(uint32_t size, uint32_t type) const;
    // Whether a picture of this time would begin a new file of the pre-alarm buffer.
    int IsPrealarmExpired(utime time) const;
    static int IsDayChanged(utime before, utime now);  // in local time

    // --- The end of a recording, or of a part of it
    // Puts onto the timeline what was recorded. Later pictures and sound begin new spans.
    void EndSpans();
    // The same, and closes the file for recordings of this type. -1 closes the files of continuous
    // and of event recording.
    void EndType(int32_t type);
    void CloseAudioSpan();  // likewise for the sound
    void ResetPrealarm();   // forgets the seconds before an event
    // What is recorded from now on goes into new files.
    void FinishTables();
    // Tells readers and the timeline what was recorded up to now. Otherwise that happens once a
    // minute.
    void SyncTables();

    // --- Times before an event
    // How long pictures stay in the pre-alarm buffer at least: the longest time that an event may
    // take from it under the present schedule. With 0, nothing is buffered.
    void SetPreRecordTime(int64_t ms) { pre_record_time_ = ms; }
    int64_t GetPreRecordTime() const { return pre_record_time_; }
    // How many seconds an event of this kind (kRecMotion, kRecAlarm, kRecObjectWatch) and source
    // takes from the buffer. 0, the default: none.
    void SetSourcePreTime(uint32_t kind, int source, int64_t seconds);

 private:
    friend class ZNBEngine;

    // Ends all spans and the pre-alarm buffer, because everything after that time is to be deleted.
    // Nothing is recorded until the caller gives the lock back.
    std::unique_lock<Cs> GoBackTo(utime time);

    BDBTableWriter& table(uint32_t id) const { return *tables_[id - kFrameTable]; }

    uint32_t WritePicture(uint32_t table_id, uint32_t tag, const tagZNBFRAME& frame);
    uint32_t MakeWay(BDBTableWriter& writer, const tagZNBFRAME& frame);
    utime TimeOf(const tagZNBFRAME& picture) const;
    bool HasNoPlace() const;
    bool FollowStorage(BDBTableWriter& writer, bool key);
    void BeginMinute(BDBTableWriter& writer, utime time);
    void BeginEvent(uint32_t type, uint64_t sources);
    utime FindPrealarmFrame(utime time);
    void SaveSpans();
    void WriteSpans(const tagEXTTLItem& pictures, const tagEXTTLItem& sound);

    const uint32_t channel_;
    const int mode_;
    mutable Cs lock_;  // guards the rest

    Tables tables_;
    std::array<int64_t, 4> key_numbers_{};  // the last key frame in each table
    RecordClock clock_;
    utime last_time_ = 0;
    bool span_refused_ = false;

    // The spans that are being recorded. A span whose `in_use` is 0 has not begun.
    tagEXTTLItem pictures_, sound_;

    // The pre-alarm buffer, which is being filled while `buffering_`.
    TableReader prealarm_reader_;
    PrealarmFiles prealarm_pictures_, prealarm_sound_;
    bool buffering_ = false, sound_file_due_ = false;
    utime prealarm_file_begun_ = 0;
    std::atomic<int64_t> pre_record_time_ = 0;
    std::map<std::pair<uint32_t, int>, int64_t> pre_times_;  // seconds by kind and source
};

}  // namespace zn
