#include "server/engine/context/log_writer.h"

#include <algorithm>
#include <chrono>
#include <future>
#include <utility>

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "server/engine/context/trusted_clock.h"

namespace zn {

LogWriter::LogWriter(Tell tell) : tell_(std::move(tell)) {
    thread_.Every(kSecond, [this] { EndRecent(false); });
}

LogWriter::~LogWriter() {
    thread_.Post([this] { EndRecent(true); });
    Flush();
}

void LogWriter::Write(ZnLog& log, LogLevel level, LogType type, const std::u16string& text) {
    constexpr size_t kLongest = 1023;
    Record record{&log, trusted_now(), level, type, text.substr(0, kLongest)};
    const bool taken = waiting_ < kMostWaiting && thread_.Post([this, record = std::move(record)] {
        waiting_--;
        Take(record);
    });
    (taken ? waiting_ : dropped_)++;
}

void LogWriter::Flush() {
    constexpr std::chrono::seconds kPatience{5};
    const auto done = std::make_shared<std::promise<void>>();
    if (thread_.Post([done] { done->set_value(); })) done->get_future().wait_for(kPatience);
}

// --- On the thread ------------------------------------------------------------------------------

void LogWriter::Take(const Record& record) {
    if (const int dropped = dropped_.exchange(0)) {
        Put({record.log, record.time, kLogCritical, kLogSystem,
             platform::format(u"%d record(s) are missing here. the log's disk was too slow.",
                              dropped)});
    }
    if (!IsRepeated(record)) Put(record);
}

// A few stay as they are: each loss of a camera has its time.
bool LogWriter::IsRepeated(const Record& record) {
    constexpr size_t kMostRecent = 64;
    const auto same = std::ranges::find_if(recent_, [&](const Recent& recent) {
        return recent.record.text == record.text && recent.record.type == record.type &&
               recent.record.level == record.level && recent.record.log == record.log;
    });
    if (same != recent_.end()) {
        same->record.time = record.time;
        return ++same->count > 0;
    }
    if (recent_.size() == kMostRecent) {
        PutSum(recent_.front());
        recent_.erase(recent_.begin());
    }
    recent_.push_back({record, hqtime_now_ms() + kMinute, 1 - kWrittenAMinute});
    return false;
}

void LogWriter::EndRecent(bool all) {
    const int64_t now = hqtime_now_ms();
    std::erase_if(recent_, [&](Recent& recent) {
        if (!all && now < recent.until) return false;
        recent.until = now + kMinute;
        return !PutSum(recent) || all;  // while it goes on, one line a minute
    });
}

bool LogWriter::PutSum(Recent& recent) {
    if (recent.count <= 0) return false;
    Record sum = recent.record;
    sum.text += platform::format(u" (%d more times)", std::exchange(recent.count, 0));
    Put(sum);
    return true;
}

void LogWriter::Put(const Record& record) {
    const int64_t most = record.type == kLogNetwork ? kMostOfNetwork : kMostADay;
    std::u16string fault;
    switch (record.log->write(record.time, record.level, record.type, record.text, most)) {
        case ZnLog::Written::kYes:
            break;
        case ZnLog::Written::kDayIsFull:
            if (record.type == kLogNetwork) return;  // the others go on
            fault = u"the event log of today is full. its next records are only shown.";
            break;
        case ZnLog::Written::kDriveIsFull:
            fault = u"the event log's drive is full. make room there.";
            break;
        case ZnLog::Written::kFailed:
            fault = u"the event log cannot be written. check its folder and drive.";
            break;
    }
    if (fault != std::exchange(fault_, fault) && !fault.empty()) tell_(fault);
}

}  // namespace zn
