#include "server/engine/workers/mail_notifier.h"

#include "common/text/address_text.h"
#include "common/time/utime.h"
#include "config/rules.h"
#include "server/engine/context/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/scheduling/actions/event_actions.h"
#include "services/mail/send_mail.h"

namespace zn {

namespace {

using platform::format;

// Before every try. It is also the time in which an event that repeats makes no second mail.
constexpr int64_t kBreath = 800;
constexpr int kMostTries = 11;

constexpr struct {
    EventKind kind;
    const char16_t* source;
    const char16_t* name;
} kEventNames[] = {{kEventMotion, u"Camera", u"Motion"},
                   {kEventAlarmIn, u"Alarm in", u"Alarm in"},
                   {kEventObjectWatch, u"Camera", u"Object Watch"},
                   {kEventVideoLoss, u"Camera", u"Video loss"}};

const char16_t* storage_text(const MailEvent& event) {
    return event.index > 99 ? u"HDD is full." : u"HDD is almost full.";
}

std::u16string mail_text(const MailEvent& event, const cfgSET_NETINFO& network) {
    char16_t address[16];
    ipv4toaddr(address, std::size(address), network.uIP);
    std::u16string text = format(u"Server : %s(%s)\r\n", address, network.szSysName.c_str());
    if (event.kind == kEventStorage) {
        text += format(u"%s\r\nEvent Type : Storage Information.\r\n", storage_text(event));
    }
    for (const auto& [kind, source, name] : kEventNames) {
        if (kind != event.kind) continue;
        text += format(u"%s : %d\r\nEvent Type : %s\r\n", source, event.index + 1, name);
    }
    SYSTEMTIME at;
    utime_to_localstm(event.time, at);
    return text + format(u"Date/Time : %d/%d/%d %d:%d:%d\r\n", at.wMonth, at.wDay, at.wYear,
                         at.wHour, at.wMinute, at.wSecond);
}

std::u16string in_one_line(std::u16string text) {
    for (size_t at; (at = text.find(u"\r\n")) != text.npos;) text.replace(at, 2, u" ");
    return text;
}

}  // namespace

void MailNotifier::UpdateThrMailNoti() {
    Addresses addresses{settings_.Get<cfgSET_EMAIL>(), settings_.Get<cfgSET_EMAIL_GROUPLIST>(),
                        settings_.Get<cfgSET_EMAIL_USERLIST>()};
    std::lock_guard guard(lock_);
    waiting_.clear();
    addresses_ = std::move(addresses);
}

int MailNotifier::AddMailEvent(const MailEvent& event) {
    const auto is_same = [&](const MailEvent& other) {
        return other.kind == event.kind && other.index == event.index;
    };
    std::lock_guard guard(lock_);
    if (waiting_.size() >= kMostWaiting || std::ranges::any_of(waiting_, is_same)) return 0;
    if (!addresses_.mails || addresses_.mails->items.size() == 0) return 1;
    waiting_.push_back(event);
    thread_.Post([this] { SendNext(); });
    return 1;
}

void MailNotifier::Stop() {
    std::unique_lock guard(lock_);
    stopped_ = true;
    CancelSendMail(running_);
    guard.unlock();
    thread_.Stop();
}

void MailNotifier::SendNext() {
    if (!thread_.Pause(kBreath)) return;
    std::unique_lock guard(lock_);
    if (waiting_.empty()) return;
    const MailEvent event = waiting_.front();
    waiting_.pop_front();
    const Addresses addresses = addresses_;
    guard.unlock();

    const bool emergency =
        has_bit(emergency_sources(*settings_.Get<cfgSET_EMGC>(), event.kind), event.index);
    for (const cfgSET_EMAIL_ITEM& item : addresses.mails->items) {
        if (event.kind == kEventStorage || is_notified(item, event.kind, event.index, emergency)) {
            SendItem(event, item, addresses);
        }
    }
}

void MailNotifier::SendItem(const MailEvent& event, const cfgSET_EMAIL_ITEM& item,
                            const Addresses& addresses) {
    const bool of_storage = event.kind == kEventStorage;
    const char16_t* const subject = of_storage ? storage_text(event) : item.szSubject.c_str();
    const std::unique_ptr<SendMail, decltype(&DestroySendMail)> mail(CreateSendMail(),
                                                                     DestroySendMail);
    SetSendMailServer(mail.get(), item.szSenderServer, port_, item.bUseAuth != 0, item.szAuthId,
                      item.szAuthPw);
    SetSendMailSender(mail.get(), item.szSenderEmail);
    SetSendMailSenderName(mail.get(), item.szSenderName);
    SetSendMailSubject(mail.get(), subject);
    SetSendMailContent(mail.get(), mail_text(event, *settings_.Get<cfgSET_NETINFO>()).c_str());
    // A mail needs somebody whom it is to: without any, those of the copy list.
    RECIPIENTS_TYPE type = kMailTo;
    for (const SetupText* list : {&item.szRecvIds, &item.szCCIds}) {
        const auto receivers = mail_receivers(list->c_str(), *addresses.groups, *addresses.users);
        for (const auto& receiver : receivers)
            AddSendMailRecipients(mail.get(), receiver.c_str(), type);
        if (!receivers.empty()) type = kMailCc;
    }

    bool sent = Run(mail.get());
    for (int tries = 1; !sent && tries < kMostTries; tries++) {
        if (!thread_.Pause(kBreath)) return;
        sent = Run(mail.get());
    }
    const std::u16string title = of_storage ? format(u"%s(%d%%)", subject, event.index)
                                            : format(u"%s(%d)", subject, event.index + 1);
    const std::vector<MailRefusal>& refusals = GetSendMailRefusals(mail.get());
    for (const MailRefusal& refusal : refusals) {
        log_.WriteLog(kLogNormal, kLogNotify, u"e-mail notify failure - %s, %s: %s", title,
                      refusal.address, in_one_line(refusal.reply));
    }
    if (sent) {
        log_.WriteLog(kLogNormal, kLogNotify, u"e-mail notify success - %s", title);
    } else if (refusals.empty()) {
        log_.WriteLog(kLogNormal, kLogNotify, u"e-mail notify failure - %s, %s", title,
                      in_one_line(GetSendMailLastError(mail.get())));
    }
}

bool MailNotifier::Run(SendMail* mail) {
    std::unique_lock guard(lock_);
    if (stopped_) return false;
    running_ = mail;
    guard.unlock();
    const bool sent = RunSendMail(mail);
    guard.lock();
    running_ = nullptr;
    return sent;
}

}  // namespace zn
