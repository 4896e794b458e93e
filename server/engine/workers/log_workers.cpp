#include "server/engine/workers/log_workers.h"

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/network/peers/client_list.h"
#include "services/packets/notification_bodies.h"
#include "services/packets/packet.h"
#include "services/time/trusted_clock.h"

namespace zn {

void delete_old_logs(const std::u16string& folder, int days, utime now) {
    if (days <= 1) return;
    const utime local = utime_to_localutime(now);
    const utime first_kept = (local / kDay - days) * kDay;

    std::deque<std::u16string> names;
    ZnLog::GetLogFileList(folder.c_str(), names);
    for (const std::u16string& name : names) {
        SYSTEMTIME date{};
        utime day = 0;
        if (!ZnLog::FileName2Date(name.c_str(), date) || stmtoutime(&date, nullptr, &day, 0))
            continue;
        if (day < first_kept) fs_del_file((folder + u'\\' + name).c_str());
    }
}

LogCleaner::LogCleaner(ServerLog& log) : log_(log) {
    thread_.Every(kHour, [this] { Clean(); });
}

void LogCleaner::CleanNow() {
    thread_.Post([this] { Clean(); });
}

void LogCleaner::Clean() {
    char16_t folder[kPathSize];
    if (log_.events().GetDir(folder, kPathSize))
        delete_old_logs(folder, log_.events().GetDurDay(), trusted_clock().SureTime());
}

LogSender::LogSender(ServerLog& log, ClientList& clients) : log_(log) {
    constexpr size_t kLongestText = 1023;
    listener_ =
        log.AddListener([this, &clients](LogLevel level, LogType type, const std::u16string& text) {
            const utime now = trusted_now();
            thread_.Post([=, &clients, text = text.substr(0, kLongestText)] {
                clients.Notify(
                    kAskLog,
                    make_packet(kNotifyLog, write_body(PKB_LOG_INFO_ASK{now, level, type, text})));
            });
        });
}

LogSender::~LogSender() { log_.RemoveListener(listener_); }

}  // namespace zn
