// Sends the mails that the settings ask for when something happens, one after the other, on a
// thread of its own.
#pragma once

#include <deque>
#include <memory>
#include <mutex>
#include <string>

#include "common/sync/worker.h"
#include "config/records/network.h"

namespace zn {

class ServerLog;
class ServerSettings;
struct SendMail;

struct MailEvent {
    uint32_t kind;  // EventKind
    int index;      // camera or input; of the store, how many percent are used
    utime time;
};

class MailNotifier {
 public:
    MailNotifier(ServerSettings& settings, ServerLog& log, uint16_t port = 25)
        : settings_(settings), log_(log), port_(port) {}
    ~MailNotifier() { Stop(); }

    // Takes the mails and the address book as they are now, and drops the events that wait.
    void UpdateThrMailNoti();
    // Never waits. 0 when too many wait already, or the same one does.
    int AddMailEvent(const MailEvent& event);
    void Stop();  // also in the middle of a mail

 private:
    struct Addresses {
        std::shared_ptr<const cfgSET_EMAIL> mails;
        std::shared_ptr<const cfgSET_EMAIL_GROUPLIST> groups;
        std::shared_ptr<const cfgSET_EMAIL_USERLIST> users;
    };

    void SendNext();
    void SendItem(const MailEvent& event, const cfgSET_EMAIL_ITEM& item,
                  const Addresses& addresses);
    bool Run(SendMail* mail);

    static constexpr size_t kMostWaiting = 51;

    ServerSettings& settings_;
    ServerLog& log_;
    const uint16_t port_;

    std::mutex lock_;  // guards the four below
    std::deque<MailEvent> waiting_;
    Addresses addresses_;
    SendMail* running_ = nullptr;
    bool stopped_ = false;

    Worker thread_{kMostWaiting};
};

}  // namespace zn
