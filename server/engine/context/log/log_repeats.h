// Sums up log records that repeat, because a stranger could otherwise fill the disk, the terminal
// and the consoles with refused logins. The first ten equal records in a minute are logged as they
// come, so that each loss of a camera has its time. The others become one record with their number.
#pragma once

#include <mutex>
#include <vector>

#include "common/log/event_log.h"

namespace zn {

struct LogEntry {
    LogLevel level;
    LogType type;
    std::u16string text;
    bool operator==(const LogEntry&) const = default;
};

// Any thread may call. The lock is only ever held for a moment.
class LogRepeats {
 public:
    static constexpr int kKeptAMinute = 10;
    static constexpr size_t kMostRecent = 64;  // different entries that are watched for repeats

    // Counts the entry. True when it is not to be logged itself, but only counted in a sum.
    bool KeepsBack(const LogEntry& entry, int64_t now_ms);
    // The sums of the entries that were kept back and whose minute is over. With `all`, also the
    // sums of unfinished minutes, for the end of the log.
    std::vector<LogEntry> TakeSums(int64_t now_ms, bool all = false);

 private:
    struct Recent {
        LogEntry entry;
        int64_t until;
        // Starts at -9, because the first ten equal entries are logged. The 11th makes it 1.
        int kept_back = 1 - kKeptAMinute;
    };
    void Sum(const Recent& recent);

    std::mutex lock_;  // guards the rest
    std::vector<Recent> recent_;
    std::vector<LogEntry> sums_;
};

}  // namespace zn
