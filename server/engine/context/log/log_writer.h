// Writes the recorder's logs on a thread of its own, so that a slow, full or hanging disk holds up
// no thread that logs something. Records that cannot be written are counted, and the log gives
// their number before the next record that it can take.
//
// So that strangers cannot fill the drive with records, a day's log has an upper size, and the log
// leaves some of the drive free.
#pragma once

#include <atomic>
#include <functional>
#include <string>

#include "common/log/event_log.h"
#include "common/sync/worker.h"

namespace zn {

class LogWriter {
 public:
    // `tell` is called with the reason whenever the log can no longer be written.
    using Tell = std::function<void(const std::u16string& fault)>;
    explicit LogWriter(Tell tell) : tell_(std::move(tell)) {}
    // Writes what waits, unless the disk hangs.
    ~LogWriter() { Flush(); }

    // Never waits. The record gets the time of the call.
    void Write(ZnLog& log, LogLevel level, LogType type, const std::u16string& text);
    // Call it before you read the log: it waits until all records are written, but only some
    // seconds.
    void Flush();
    // Runs `task` once a second on the log's thread, between records.
    void EachSecond(Worker::Task task);

    static constexpr int64_t kMostADay = 64 << 20;  // bytes of a day's file
    // From this size on, records of the type kLogNetwork are left out.
    static constexpr int64_t kMostOfNetwork = 32 << 20;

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
    std::u16string fault_;  // why the log can't be written now, or empty; only for the thread

    // Its queue is longer than kMostWaiting, so that Flush finds room even when no record does.
    Worker thread_{kMostWaiting + 100, Worker::kBelowNormal};
};

}  // namespace zn
