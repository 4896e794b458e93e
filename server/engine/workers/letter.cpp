#include "server/engine/workers/letter.h"

#include "common/text/address_text.h"
#include "common/time/time_format.h"
#include "config/records/system.h"
#include "config/rules.h"
#include "platform/text/trim.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/scheduling/actions/event_actions.h"

namespace zn {
namespace {

using platform::format;

const char16_t* storage_text(const MailEvent& event) {
    if (!event.words.empty()) return event.words.c_str();
    return event.index > 99 ? u"HDD is full." : u"HDD is almost full.";
}

std::u16string mail_text(const MailEvent& event, ServerSettings& recorder) {
    cfgSET_NETINFO network = *recorder.Get<cfgSET_NETINFO>();
    take_addressing_from_system(network);  // the router may have given another address meanwhile
    char16_t address[16];
    ipv4toaddr(address, std::size(address), network.uIP);
    std::u16string text = format(u"Server : %s(%s)\r\n", address, network.szSysName.c_str());
    if (event.kind == kEventStorage) {
        text += format(u"%s\r\nEvent Type : Storage Information.\r\n", storage_text(event));
    } else {
        const EventKind kind = EventKind(event.kind);
        text += format(u"%s\r\nEvent Type : %s\r\n", source_text(recorder, kind, event.index),
                       event_words(kind));
    }
    // In the format of the consoles: otherwise nobody knows whether 03/04 is in March or in April.
    const auto formats = recorder.Get<cfgSET_DTFORMAT>();
    const TimeFormat form{formats->lpCurDateFormat.c_str(), formats->lpCurTimeFormat.c_str()};
    return text + format(u"Date/Time : %s\r\n", form.moment_of(event.time));
}

}  // namespace

Letter::Letter(const MailEvent& about, const cfgSET_EMAIL_ITEM& item, const MailSettings& settings,
               ServerSettings& recorder, uint16_t port)
    : event(about), made_from(settings), row(item.szListName), server(item.szSenderServer) {
    const bool of_storage = event.kind == kEventStorage;
    const char16_t* const subject = of_storage ? storage_text(event) : item.szSubject.c_str();
    title = !event.words.empty() ? event.words
            : of_storage         ? format(u"%s(%d%%)", subject, event.index)
                                 : format(u"%s(%d)", subject, event.index + 1);
    SetSendMailServer(mail.get(), item.szSenderServer, port, item.bUseAuth != 0, item.szAuthId,
                      item.szAuthPw);
    const std::u16string sender(platform::trimmed(item.szSenderEmail.c_str(), u" "));
    SetSendMailSender(mail.get(), sender.c_str());
    SetSendMailSenderName(mail.get(), item.szSenderName);
    SetSendMailSubject(mail.get(), subject);
    SetSendMailContent(mail.get(), mail_text(event, recorder).c_str());
    // A mail needs a receiver in "To". When the first list has none, the copy list takes its place.
    RECIPIENTS_TYPE type = kMailTo;
    for (const SetupText* list : {&item.szRecvIds, &item.szCCIds}) {
        const auto receivers =
            mail_receivers(list->c_str(), *settings.groups, *settings.users, &nobody);
        for (const auto& receiver : receivers)
            AddSendMailRecipients(mail.get(), receiver.c_str(), type);
        if (!receivers.empty()) type = kMailCc;
    }
}

}  // namespace zn
