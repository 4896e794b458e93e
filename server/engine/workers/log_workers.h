// Two threads that look after the event log: one deletes its old files, the other passes new
// records to the consoles that asked for them.
#pragma once

#include <string>

#include "common/sync/worker.h"

namespace zn {

class ClientList;
class ServerLog;

// Deletes old log files. Keeps the files of today and of the `days` days before, or all when `days`
// is 1 or less.
void delete_old_logs(const std::u16string& folder, int days, utime now);

class LogCleaner {
 public:
    // Cleans once an hour, with the folder and the days that the log has then.
    explicit LogCleaner(ServerLog& log);
    void CleanNow();  // when the folder or the days have changed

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
    // Sends on a thread of its own, because records are logged under all kinds of locks, also the
    // client list's.
    Worker thread_{kMostWaiting, Worker::kBelowNormal};
};

}  // namespace zn
