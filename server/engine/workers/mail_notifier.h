// Sends the mails that the settings ask for when something happens, one after the other, on a
// thread of its own. A second thread sends the mails that a server has not taken at once, so that
// they hold up no others.
#pragma once

#include <deque>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <tuple>

#include "common/sync/worker.h"
#include "server/engine/workers/letter.h"
#include "server/engine/workers/mail_pause.h"

namespace zn {

class ServerLog;
class ServerSettings;

class MailNotifier {
 public:
    static constexpr int64_t kFirstPause = 10'000;  // before the second try, and then twice as long

    MailNotifier(ServerSettings& settings, ServerLog& log, uint16_t port = 25,
                 int64_t first_pause = kFirstPause, int64_t longest_brake = MailPause::kLongest)
        : settings_(settings),
          log_(log),
          port_(port),
          first_pause_(first_pause),
          longest_brake_(longest_brake) {}
    ~MailNotifier() { Stop(); }

    // Reads the mail settings and the address book again. They apply to waiting mails, too.
    void UpdateThrMailNoti();
    // Never waits. Returns 0 when too many events wait already, or the same one does.
    int AddMailEvent(const MailEvent& event);
    void Stop();  // also in the middle of a mail

 private:
    void Enqueue(const MailEvent& event);  // under the lock
    void SendHeld();                       // under the lock
    void SendNext();
    void SendOrQueue(Letter letter);
    void Send(Letter letter, int64_t patience);
    bool Run(const Letter& letter, int64_t patience);
    void Tell(const char16_t* outcome, const Letter& letter, const std::u16string& reason);

    bool HasRoomFor(const Letter& letter);  // under the lock
    void KeepForLater(Letter letter, const std::vector<std::u16string>& reasons);
    void SendUnsent();
    std::optional<Letter> TakeDue();
    bool IsOutdated(const Letter& letter) const;  // under the lock
    void PlanNextTry();                           // under the lock

    static constexpr size_t kMostWaiting = 51;

    ServerSettings& settings_;
    ServerLog& log_;
    const uint16_t port_;
    const int64_t first_pause_, longest_brake_;

    // A trouble that may come and go each minute, such as the loss of a camera.
    struct Trouble {
        MailPause pause;
        std::optional<MailEvent> held = {};
    };
    using Subject = std::tuple<uint32_t, int, std::u16string>;
    static Subject subject_of(const MailEvent& e) { return {e.kind, e.index, e.words}; }

    std::mutex lock_;  // guards the six below
    std::map<Subject, Trouble> troubles_;
    std::deque<MailEvent> waiting_;
    std::deque<Letter> unsent_;  // the first one that is due is tried next
    MailSettings mail_settings_;
    std::set<const Letter*> running_;  // one for each thread at most
    bool stopped_ = false;

    Worker thread_{kMostWaiting}, later_{1};
};

}  // namespace zn
