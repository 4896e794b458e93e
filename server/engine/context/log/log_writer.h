// Writes the recorder's logs on a thread of its own, so that a disk that is slow, full or hangs
// holds up nobody who has something to tell. What cannot be written is counted, and told as soon as
// the log can be written again.
//
// What strangers can cause has bounds: a day's log has an upper size, and the log leaves a drive
// its last room.
#pragma once

#include <atomic>
#include <functional>
#include <string>

#include "common/log/event_log.h"
#include "common/sync/worker.h"

namespace zn {

class LogWriter {
 public:
    // `tell` hears why the log cannot be written, once each time.
    using Tell = std::function<void(const std::u16string& fault)>;
    explicit LogWriter(Tell tell) : tell_(std::move(tell)) {}
    // Writes what waits, unless the disk hangs.
    ~LogWriter() { Flush(); }

    // Never waits. The record gets the time of the call.
    void Write(ZnLog& log, LogLevel level, LogType type, const std::u16string& text);
    // For who reads the log next: waits until it is written, but only some seconds.
    void Flush();
    // Has the thread do this, too, between records.
    void EachSecond(Worker::Task task);

    static constexpr int64_t kMostADay = 64 << 20;       // bytes of a day's file...
    static constexpr int64_t kMostOfNetwork = 32 << 20;  // ...until the network's records end

 private:
    struct Record {
        ZnLog* log;
        utime time;
        LogLevel level;
        LogType type;
        std::u16string text;
    };
    void Take(const Record& record);
    void Put(const Record& record);

    static constexpr int kMostWaiting = 1000;

    const Tell tell_;
    std::atomic<int> waiting_ = 0, dropped_ = 0;
    std::u16string fault_;  // of the thread: as it was told

    // With room for those who wait for the records.
    Worker thread_{kMostWaiting + 100, Worker::kBelowNormal};
};

}  // namespace zn
