#include "server/engine/context/log/server_log.h"

#include "common/time/clocks.h"
#include "config/records/system.h"
#include "platform/machine/folders.h"

namespace zn {

ServerLog::ServerLog() {
    diagnostics_.SetDir((platform::app_data_folder() + u"\\zndiag").c_str());
    writer_.EachSecond([this] { TellSums(false); });
}

void ServerLog::UpdateLogWriteSet(const cfgSET_LOG& settings) {
    events_.SetDir(settings.szPath);
    events_.SetDurDay(settings.uDuration);
    types_ = settings.cbLogItem;
}

ServerLog::~ServerLog() { TellSums(true); }

void ServerLog::WriteAlways(LogLevel level, LogType type, const std::u16string& text) {
    if (!repeats_.KeepsBack({level, type, text}, hqtime_now_ms())) Put(level, type, text);
}

void ServerLog::Put(LogLevel level, LogType type, const std::u16string& text) {
    writer_.Write(events_, level, type, text);
    Tell(level, type, text);
}

void ServerLog::TellSums(bool all) {
    for (const LogEntry& sum : repeats_.TakeSums(hqtime_now_ms(), all)) {
        Put(sum.level, sum.type, sum.text);
    }
}

void ServerLog::WriteDiagnostic(LogLevel level, LogType type, const std::u16string& text) {
    if (!IsLogWrite(type)) return;
    writer_.Write(diagnostics_, level, type, text);
    Tell(level, type, text);
}

void ServerLog::Tell(LogLevel level, LogType type, const std::u16string& text) {
    CsGuard guard(lock_);
    for (const Listener& listener : listeners_) {
        if (listener) listener(level, type, text);
    }
}

int ServerLog::AddListener(Listener listener) {
    CsGuard guard(lock_);
    listeners_.push_back(std::move(listener));
    return listeners_.size() - 1;
}

void ServerLog::RemoveListener(int number) {
    CsGuard guard(lock_);
    listeners_.at(number) = nullptr;
}

void ServerLog::NoteFailure(const std::u16string& reason) {
    CsGuard guard(lock_);
    if (failure_.empty()) failure_ = reason;
}

std::u16string ServerLog::failure() const {
    CsGuard guard(lock_);
    return failure_;
}

}  // namespace zn
