#include "server/engine/context/log/log_writer.h"

#include <chrono>
#include <future>
#include <memory>
#include <utility>

#include "common/time/utime.h"
#include "services/time/trusted_clock.h"

namespace zn {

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

void LogWriter::EachSecond(Worker::Task task) { thread_.Every(kSecond, std::move(task)); }

// --- On the thread ------------------------------------------------------------------------------

void LogWriter::Take(const Record& record) {
    if (const int dropped = dropped_) {
        Put({record.log, record.time, kLogCritical, kLogSystem,
             platform::format(
                 u"%d record(s) are missing here. the log's disk was full, away or slow.",
                 dropped)});
        if (fault_.empty()) dropped_ -= dropped;
    }
    Put(record);
    if (!fault_.empty()) dropped_++;
}

void LogWriter::Put(const Record& record) {
    const int64_t most = record.type == kLogNetwork ? kMostOfNetwork : kMostADay;
    std::u16string fault;
    switch (record.log->write(record.time, record.level, record.type, record.text, most)) {
        case ZnLog::Written::kYes:
            break;
        case ZnLog::Written::kDayIsFull:
            if (record.type == kLogNetwork) return;  // other types are written up to kMostADay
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
