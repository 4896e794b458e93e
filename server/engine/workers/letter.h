// A mail about an event, as one row of the settings wants it, and how far it has come.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "config/records/network.h"
#include "services/mail/send_mail.h"

namespace zn {

class ServerSettings;

struct MailEvent {
    uint32_t kind;  // EventKind
    int index;      // camera or input; of the store, how many percent are used
    utime time;
    std::u16string words = {};  // what is wrong with the store, if it isn't just full
};

struct MailSettings {
    std::shared_ptr<const cfgSET_EMAIL> mails;
    std::shared_ptr<const cfgSET_EMAIL_GROUPLIST> groups;
    std::shared_ptr<const cfgSET_EMAIL_USERLIST> users;
    bool operator==(const MailSettings&) const = default;  // the same records, not equal ones
};

struct Letter {
    Letter(const MailEvent& event, const cfgSET_EMAIL_ITEM& row, const MailSettings& settings,
           ServerSettings& recorder, uint16_t port);

    MailEvent event;
    MailSettings made_from;
    std::u16string row, server;
    std::u16string title;                // for the log
    std::vector<std::u16string> nobody;  // names in its lists that stand for nobody
    std::unique_ptr<SendMail, decltype(&DestroySendMail)> mail{CreateSendMail(), DestroySendMail};

    // For a mail that has to wait: since when, and when it is tried again (both by hqtime_now_ms),
    // and how many ms to wait after that try.
    int64_t since = 0, due = 0, pause = 0;
    bool is_server_away = false;  // false when the server answers but refuses the mail for now
    // Whether some of its receivers have got it. Then it is not made anew: they would get it twice.
    bool has_arrived = false;
};

}  // namespace zn
