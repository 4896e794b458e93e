// Writes the recorder's logs on a thread of its own, so that a disk that is slow, full or hangs
// holds up nobody who has something to tell. What cannot be written is counted, and told as soon as
// the log can be written again.
//
// What a stranger can cause has bounds: a record that comes again and again is written as one with
// its number, a day's log has an upper size, and the log leaves a drive its last room.
#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <vector>

#include "common/log/event_log.h"
#include "common/sync/worker.h"

namespace zn {

class LogWriter {
 public:
    // `tell` hears why the log cannot be written, once each time.
    using Tell = std::function<void(const std::u16string& fault)>;
    explicit LogWriter(Tell tell);
    // Writes what waits, unless the disk hangs.
    ~LogWriter();

    // Never waits. The record gets the time of the call.
    void Write(ZnLog& log, LogLevel level, LogType type, const std::u16string& text);
    // For who reads the log next: waits until it is written, but only some seconds.
    void Flush();

    static constexpr int64_t kMostADay = 64 << 20;       // bytes of a day's file...
    static constexpr int64_t kMostOfNetwork = 32 << 20;  // ...until the network's records end
    static constexpr int kWrittenAMinute = 10;           // of one and the same record

 private:
    struct Record {
        ZnLog* log;
        utime time;
        LogLevel level;
        LogType type;
        std::u16string text;
    };
    // One that came in the last minute.
    struct Recent {
        Record record;
        int64_t until;
        int count = 0;  // beyond those that were written: what is still to be told
    };

    void Take(const Record& record);
    bool IsRepeated(const Record& record);
    void EndRecent(bool all);
    bool PutSum(Recent& recent);  // false when there is nothing to tell
    void Put(const Record& record);

    static constexpr int kMostWaiting = 1000;

    const Tell tell_;
    std::atomic<int> waiting_ = 0, dropped_ = 0;

    // Of the thread.
    std::vector<Recent> recent_;
    std::u16string fault_;  // as it was told

    // With room for those who wait for the records.
    Worker thread_{kMostWaiting + 100, Worker::kBelowNormal};
};

}  // namespace zn
