// The recorder's event log, which takes the types of records that the settings choose, and its
// diagnostic log.
#pragma once

#include <atomic>
#include <functional>
#include <string>

#include "common/log/event_log.h"
#include "server/engine/context/log/log_repeats.h"
#include "server/engine/context/log/log_writer.h"

namespace zn {

struct cfgSET_LOG;

class ServerLog {
 public:
    // Until the settings are known, every type is written.
    ServerLog();
    ~ServerLog();
    // Takes folder, kept days and logged types.
    void UpdateLogWriteSet(const cfgSET_LOG& settings);
    bool IsLogWrite(LogType type) const { return types_ >> type & 1; }

    // Has a record written if its type is logged, and never waits for the disk. Text from outside
    // is an argument, never the pattern.
    template <class... Args>
    void WriteLog(LogLevel level, LogType type, const char16_t* pattern, const Args&... args) {
        if (IsLogWrite(type)) WriteAlways(level, type, platform::format(pattern, args...));
    }
    void WriteAlways(LogLevel level, LogType type, const std::u16string& text);
    void WriteDiagnostic(LogLevel level, LogType type, const std::u16string& text);

    // `listener` gets the records from now on, also those that cannot be written. It is called on
    // the thread that logs or on the log's own thread, and under this log's lock, so it may only
    // print or queue. RemoveListener takes the number that AddListener returns.
    using Listener = std::function<void(LogLevel, LogType, const std::u16string& text)>;
    int AddListener(Listener listener);
    void RemoveListener(int number);

    // Why the recorder cannot start, in a sentence for its owner. The first reason stays.
    void NoteFailure(const std::u16string& reason);
    std::u16string failure() const;

    // The event log itself, to read it and to delete its old files. Call Flush before you read: it
    // waits for the disk, but only some seconds.
    ZnLog& events() { return events_; }
    void Flush() { writer_.Flush(); }

 private:
    void Put(LogLevel level, LogType type, const std::u16string& text);
    void Tell(LogLevel level, LogType type, const std::u16string& text);
    void TellSums(bool all);

    ZnLog events_, diagnostics_;
    std::atomic<uint64_t> types_ = ~uint64_t{0};

    mutable Cs lock_;  // guards the two below
    std::deque<Listener> listeners_;
    std::u16string failure_;

    LogRepeats repeats_;
    LogWriter writer_{
        [this](const std::u16string& fault) { Tell(kLogCritical, kLogSystem, fault); }};
};

}  // namespace zn
