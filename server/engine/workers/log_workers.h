// Those who look after the event log: one deletes its old files, one passes new records to the
// consoles that asked for them.
#pragma once

#include <string>

#include "common/sync/worker.h"

namespace zn {

class ClientList;
class ServerLog;

// Keeps the files of today and of so many days before; all, when that is 1 or less.
void delete_old_logs(const std::u16string& folder, int days, utime now);

class LogCleaner {
 public:
    // Once an hour, by the folder and the days that the log has then.
    explicit LogCleaner(ServerLog& log);
    void CleanNow();  // after these have changed

 private:
    void Clean();

    ServerLog& log_;
    Worker thread_{1, Worker::kIdle};
};

class LogSender {
 public:
    LogSender(ServerLog& log, ClientList& clients);
    ~LogSender();

 private:
    static constexpr size_t kMostWaiting = 1000;

    ServerLog& log_;
    int listener_;
    // Records are written under all kinds of locks, the client list's too.
    Worker thread_{kMostWaiting, Worker::kBelowNormal};
};

}  // namespace zn
