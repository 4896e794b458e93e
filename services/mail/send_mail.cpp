#include "services/mail/send_mail.h"

#include <algorithm>
#include <new>

#include "services/mail/mime_message.h"

namespace zn {

struct SendMail {
    static constexpr uint32_t kSmtpPort = 25;

    std::u16string host;
    uint32_t port = kSmtpPort;
    std::u16string error;
    MIMEMessage message;
    KSMTP client{nullptr, 0};
};

namespace {

int set_text(HSENDMAIL mail, std::u16string MailMessage::* field, const char16_t* text) {
    if (!mail || !text) return 0;
    mail->message.*field = text;
    return 1;
}

std::vector<std::u16string> unsettled(const MailMessage& message) {
    std::vector<std::u16string> addresses;
    std::u16string address, name;
    for (const RECIPIENTS_TYPE type : {kMailTo, kMailCc, kMailBcc}) {
        for (int i = 0; message.GetRecipient(address, name, i, type); ++i)
            if (!message.settled.contains(address)) addresses.push_back(address);
    }
    return addresses;
}

}  // namespace

HSENDMAIL CreateSendMail() { return new (std::nothrow) SendMail; }
void DestroySendMail(HSENDMAIL mail) { delete mail; }

void SetSendMailServer(HSENDMAIL mail, const char16_t* host, uint32_t port, int mode,
                       const char16_t* user, const char16_t* password) {
    if (!mail || !host) return;
    mail->host = host;
    mail->port = port;
    mail->client.SetAuthMode(mode);
    if (mode == KSMTP::kAuthLogin) mail->client.SetAuthInfo(user, password);
}

void SetSendMailLoginInfo(HSENDMAIL mail, const char16_t* user, const char16_t* password) {
    if (mail) mail->client.SetAuthInfo(user, password);
}

void SetSendMailAuthMode(HSENDMAIL mail, int on) {
    if (mail) mail->client.SetAuthMode(on ? KSMTP::kAuthLogin : KSMTP::kNoLogin);
}

void SetSendMailPort(HSENDMAIL mail, uint32_t port) {
    if (mail) mail->port = port;
}

int SetSendMailSender(HSENDMAIL mail, const char16_t* address) {
    return set_text(mail, &MailMessage::sender, address);
}

int SetSendMailSenderName(HSENDMAIL mail, const char16_t* name) {
    return set_text(mail, &MailMessage::sender_name, name);
}

int SetSendMailSubject(HSENDMAIL mail, const char16_t* subject) {
    return set_text(mail, &MailMessage::subject, subject);
}

int SetSendMailContent(HSENDMAIL mail, const char16_t* text) {
    return set_text(mail, &MailMessage::body, text);
}

int AddSendMailRecipients(HSENDMAIL mail, const char16_t* list, RECIPIENTS_TYPE type) {
    if (!mail || !list) return 0;
    mail->message.AddMultipleRecipients(list, type);
    return 1;
}

int RemSendMailRecipients(HSENDMAIL mail, RECIPIENTS_TYPE type) {
    if (mail) mail->message.RemRecipient(type);
    return mail != nullptr;
}

int AddSendMailAttachment(HSENDMAIL mail, const char16_t* path) {
    return mail && path && mail->message.AddMIMEPart(path, MIMEMessage::kAttachment);
}

int RemSendMailAttachment(HSENDMAIL mail) { return mail && mail->message.RemMIMEPart(); }

int RunSendMail(HSENDMAIL mail, int64_t patience) {
    constexpr size_t kLongestError = 259;
    if (!mail) return 0;
    KSMTP& client = mail->client;
    client.SetServerProperties(mail->host.c_str(), mail->port);
    client.set_patience(patience);
    const bool sent = client.Connect() && client.SendMessageW(mail->message);
    mail->error = sent ? u"" : client.GetLastError().substr(0, kLongestError);
    client.Disconnect();
    for (const std::u16string& address : unsettled(mail->message)) {
        const auto refusal = std::ranges::find(client.refusals(), address, &MailRefusal::address);
        const bool is_settled = refusal == client.refusals().end() ? sent : !refusal->is_for_now();
        if (is_settled) mail->message.settled.insert(address);
    }
    return sent;
}

void CancelSendMail(HSENDMAIL mail) {
    if (mail) mail->client.Cancel();
}

const std::vector<MailRefusal>& GetSendMailRefusals(HSENDMAIL mail) {
    static const std::vector<MailRefusal> kNone;
    return mail ? mail->client.refusals() : kNone;
}

const char16_t* GetSendMailLastError(HSENDMAIL mail) {
    return mail ? mail->error.c_str() : nullptr;
}

int IsSendMailSettled(HSENDMAIL mail) {
    return mail && (mail->error.starts_with(u'5') || unsettled(mail->message).empty());
}

}  // namespace zn
