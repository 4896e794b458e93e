#include "server/engine/context/log/log_repeats.h"

#include <algorithm>
#include <utility>

#include "common/time/utime.h"

namespace zn {

bool LogRepeats::KeepsBack(const LogEntry& entry, int64_t now_ms) {
    const std::lock_guard guard(lock_);
    const auto same = std::ranges::find(recent_, entry, &Recent::entry);
    if (same != recent_.end()) return ++same->kept_back > 0;
    if (recent_.size() == kMostRecent) {
        Sum(recent_.front());
        recent_.erase(recent_.begin());
    }
    recent_.push_back({entry, now_ms + kMinute});
    return false;
}

std::vector<LogEntry> LogRepeats::TakeSums(int64_t now_ms, bool all) {
    const std::lock_guard guard(lock_);
    std::erase_if(recent_, [&](const Recent& recent) {
        if (!all && now_ms < recent.until) return false;
        Sum(recent);
        return true;
    });
    return std::exchange(sums_, {});
}

void LogRepeats::Sum(const Recent& recent) {
    if (recent.kept_back <= 0) return;
    sums_.push_back(recent.entry);
    sums_.back().text += platform::format(u" (%d more times)", recent.kept_back);
}

}  // namespace zn
