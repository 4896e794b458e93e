// Makes one record of those that come again and again: a stranger could fill disk, terminal and
// consoles with refused logins. The first ones of each minute stay as they are, for each loss of a
// camera has its time; the others become one with their number.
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

// Any thread may call; nobody waits.
class LogRepeats {
 public:
    static constexpr int kKeptAMinute = 10;
    static constexpr size_t kMostRecent = 64;  // different ones; of more, none would repeat

    // Counts the entry; true when only its number is to be told.
    bool KeepsBack(const LogEntry& entry, int64_t now_ms);
    // What is to be told by now of those that were kept back; of all, at the end.
    std::vector<LogEntry> TakeSums(int64_t now_ms, bool all = false);

 private:
    struct Recent {
        LogEntry entry;
        int64_t until;
        int kept_back = 1 - kKeptAMinute;  // not yet, below 1
    };
    void Sum(const Recent& recent);

    std::mutex lock_;  // guards the rest
    std::vector<Recent> recent_;
    std::vector<LogEntry> sums_;
};

}  // namespace zn
