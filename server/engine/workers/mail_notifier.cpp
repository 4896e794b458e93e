#include "server/engine/workers/mail_notifier.h"

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "config/rules.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/scheduling/actions/event_actions.h"

namespace zn {

namespace {

// The ms to wait before the mails about an event. An event that repeats in this time makes no
// second mail.
constexpr int64_t kBreath = 800;

constexpr int64_t kLongestPause = 15 * kMinute, kLongestWait = 24 * kHour;
constexpr size_t kMostUnsent = 100;

// While a mail is tried for the first time, all newer ones wait. So the server has only 10 s for a
// reply then (see RunSendMail). If it takes longer, the mail is tried again later, with more
// patience.
constexpr int64_t kFirstPatience = 10'000;

constexpr char16_t kFailure[] = u"failure", kTooMany[] = u"Too many mails wait.";

std::u16string in_one_line(std::u16string text) {
    for (size_t at; (at = text.find(u"\r\n")) != text.npos;) text.replace(at, 2, u" ");
    return text;
}

// Why some receivers have not got the mail: those who never will, and those for whom it is tried
// again.
struct Reasons {
    std::vector<std::u16string> lost, delayed;
};

Reasons reasons_of(const Letter& letter, bool sent) {
    const bool settled = IsSendMailSettled(letter.mail.get());
    const std::u16string error = GetSendMailLastError(letter.mail.get());
    Reasons reasons;
    // Whether `error` needs no line of its own. When the server has refused all receivers, `error`
    // only repeats the reply for one of them.
    bool is_told = sent;
    for (const MailRefusal& refusal : GetSendMailRefusals(letter.mail.get())) {
        (refusal.is_for_now() && !settled ? reasons.delayed : reasons.lost)
            .push_back(refusal.address + u": " + in_one_line(refusal.reply));
        is_told |= !error.empty() && refusal.reply.starts_with(error);
    }
    if (!is_told) {
        (settled ? reasons.lost : reasons.delayed)
            .push_back(error.empty() ? u"The server fell silent." : in_one_line(error));
    }
    return reasons;
}

}  // namespace

void MailNotifier::UpdateThrMailNoti() {
    MailSettings settings{settings_.Get<cfgSET_EMAIL>(), settings_.Get<cfgSET_EMAIL_GROUPLIST>(),
                          settings_.Get<cfgSET_EMAIL_USERLIST>()};
    std::lock_guard guard(lock_);
    mail_settings_ = std::move(settings);
    for (Letter& letter : unsent_) letter.due = 0;
    PlanNextTry();
}

int MailNotifier::AddMailEvent(const MailEvent& event) {
    const auto is_same = [&](const MailEvent& other) {
        return subject_of(other) == subject_of(event);
    };
    std::lock_guard guard(lock_);
    if (waiting_.size() >= kMostWaiting || std::ranges::any_of(waiting_, is_same)) return 0;
    if (!mail_settings_.mails || mail_settings_.mails->items.size() == 0) return 1;
    if (event.kind == kEventVideoLoss || event.kind == kEventStorage) {
        troubles_.try_emplace(subject_of(event), MailPause(longest_brake_)).first->second.held =
            event;
        SendHeld();
    } else {
        Enqueue(event);
    }
    return 1;
}

void MailNotifier::Enqueue(const MailEvent& event) {
    waiting_.push_back(event);
    thread_.Post([this] { SendNext(); });
}

// Sends the held events whose pause is over. An event that comes during the pause is held and not
// dropped, because the camera may stay dark.
void MailNotifier::SendHeld() {
    Worker::Task look_again;
    for (auto& [subject, trouble] : troubles_) {
        if (!trouble.held) continue;
        if (trouble.pause.MayGo(hqtime_now_ms())) {
            Enqueue(*std::exchange(trouble.held, {}));
        } else {
            look_again = [this] {
                const std::lock_guard guard(lock_);
                SendHeld();
            };
        }
    }
    thread_.Every(longest_brake_ / 60, look_again);
}

void MailNotifier::Stop() {
    std::unique_lock guard(lock_);
    stopped_ = true;
    for (const Letter* letter : running_) CancelSendMail(letter->mail.get());
    guard.unlock();
    thread_.Stop();
    later_.Stop();
    guard.lock();
    for (const Letter& letter : std::exchange(unsent_, {}))
        Tell(kFailure, letter, u"The recorder has ended before the mail server was back.");
}

void MailNotifier::SendNext() {
    if (!thread_.Pause(kBreath)) return;
    std::unique_lock guard(lock_);
    if (waiting_.empty()) return;
    const MailEvent event = waiting_.front();
    waiting_.pop_front();
    const MailSettings settings = mail_settings_;
    guard.unlock();

    const bool emergency =
        has_bit(emergency_sources(*settings_.Get<cfgSET_EMGC>(), event.kind), event.index);
    for (const cfgSET_EMAIL_ITEM& row : settings.mails->items) {
        if (event.kind == kEventStorage || is_notified(row, event.kind, event.index, emergency))
            SendOrQueue({event, row, settings, settings_, port_});
    }
}

// While a server is away, only its oldest mail is tried, and the others wait.
void MailNotifier::SendOrQueue(Letter letter) {
    for (const std::u16string& name : letter.nobody)
        Tell(kFailure, letter, u"no mail address, and nobody in the address book: " + name);
    letter.since = hqtime_now_ms();
    letter.pause = first_pause_;
    std::unique_lock guard(lock_);
    const Letter* other = nullptr;
    for (const Letter* asking : running_)
        if (asking->server == letter.server) other = asking;
    for (const Letter& unsent : unsent_)
        if (unsent.is_server_away && unsent.server == letter.server) other = &unsent;
    if (!other) {
        guard.unlock();
        return Send(std::move(letter), kFirstPatience);
    }
    letter.due = other->due;  // before HasRoomFor, which may delete `other`
    if (!HasRoomFor(letter)) return Tell(kFailure, letter, kTooMany);
    letter.is_server_away = true;
    unsent_.push_back(std::move(letter));
    PlanNextTry();
}

void MailNotifier::Send(Letter letter, int64_t patience) {
    const bool sent = Run(letter, patience);
    const auto [lost, delayed] = reasons_of(letter, sent);
    for (const std::u16string& reason : lost) Tell(kFailure, letter, reason);
    if (sent) {
        log_.WriteLog(kLogNormal, kLogNotify, u"e-mail notify success - %s", letter.title);
        letter.has_arrived = true;
    }
    if (!delayed.empty()) KeepForLater(std::move(letter), delayed);
}

bool MailNotifier::Run(const Letter& letter, int64_t patience) {
    std::unique_lock guard(lock_);
    if (stopped_) return false;
    running_.insert(&letter);
    guard.unlock();
    const bool sent = RunSendMail(letter.mail.get(), patience);
    guard.lock();
    running_.erase(&letter);
    return sent;
}

void MailNotifier::Tell(const char16_t* outcome, const Letter& letter,
                        const std::u16string& reason) {
    log_.WriteLog(kLogCritical, kLogNotify, u"e-mail notify %s - %s, %s", outcome, letter.title,
                  reason);
}

// ---- Mails that have to wait

// Whether one more mail may wait. When too many wait, one about motion or a watched object is
// dropped for a mail about anything else.
bool MailNotifier::HasRoomFor(const Letter& letter) {
    if (unsent_.size() < kMostUnsent) return true;
    const auto may_go = [](const Letter& other) {
        return other.event.kind == kEventMotion || other.event.kind == kEventObjectWatch;
    };
    const auto other = std::ranges::find_if(unsent_, may_go);
    if (may_go(letter) || other == unsent_.end()) return false;
    Tell(kFailure, *other, kTooMany);
    unsent_.erase(other);
    return true;
}

void MailNotifier::KeepForLater(Letter letter, const std::vector<std::u16string>& reasons) {
    const int64_t now = hqtime_now_ms();
    std::lock_guard guard(lock_);
    const bool given_up = now - letter.since > kLongestWait || !HasRoomFor(letter);
    if (given_up || (letter.pause == first_pause_ && !stopped_)) {
        for (const std::u16string& reason : reasons)
            Tell(given_up ? kFailure : u"delayed", letter, reason);
    }
    if (given_up) return;
    letter.due = IsOutdated(letter) ? now : now + letter.pause;
    letter.pause = std::min(letter.pause * 2, kLongestPause);
    letter.is_server_away = GetSendMailRefusals(letter.mail.get()).empty() &&
                            *GetSendMailLastError(letter.mail.get()) != u'4';
    if (letter.is_server_away) {
        for (Letter& other : unsent_)
            if (other.server == letter.server) other.due = std::max(other.due, letter.due);
    }
    unsent_.push_front(std::move(letter));  // before the newer mails for its server
    PlanNextTry();
}

// Whether to make the mail anew: the settings have changed since it was made, even while it was on
// its way, and no receiver has got it yet.
bool MailNotifier::IsOutdated(const Letter& letter) const {
    return !letter.has_arrived && letter.made_from != mail_settings_;
}

void MailNotifier::PlanNextTry() {
    if (unsent_.empty() || stopped_) return later_.Every(0, {});
    const int64_t due = std::ranges::min_element(unsent_, {}, &Letter::due)->due;
    later_.Every(std::max<int64_t>(due - hqtime_now_ms(), 0), [this] { SendUnsent(); });
}

void MailNotifier::SendUnsent() {
    while (std::optional<Letter> letter = TakeDue()) Send(std::move(*letter), KSMTP::kPatience);
    std::lock_guard guard(lock_);
    PlanNextTry();
}

// The next mail whose time has come, as the settings want it now.
std::optional<Letter> MailNotifier::TakeDue() {
    std::unique_lock guard(lock_);
    const int64_t now = hqtime_now_ms();
    const auto due = std::ranges::find_if(unsent_, [&](const Letter& l) { return l.due <= now; });
    if (stopped_ || due == unsent_.end()) return {};
    Letter letter = std::move(*due);
    unsent_.erase(due);
    const MailSettings settings = mail_settings_;
    const bool is_outdated = IsOutdated(letter);
    guard.unlock();
    if (!is_outdated) return letter;

    const auto& rows = settings.mails->items;
    const auto row = std::ranges::find(rows, letter.row, &cfgSET_EMAIL_ITEM::szListName);
    if (row == rows.end()) {
        Tell(kFailure, letter, u"This mail is no longer in the settings.");
        return TakeDue();
    }
    Letter renewed(letter.event, *row, settings, settings_, port_);
    renewed.since = letter.since;
    renewed.pause = letter.pause;
    return renewed;
}

}  // namespace zn
