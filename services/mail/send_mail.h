// Makes a mail and sends it. Its handle belongs to one thread. A null handle, or a null text where
// one is needed, gives 0 or does nothing.
#pragma once

#include "services/mail/smtp_client.h"

namespace zn {

using HSENDMAIL = struct SendMail*;

HSENDMAIL CreateSendMail();
void DestroySendMail(HSENDMAIL mail);

// Mode 1 logs in. Other modes ignore user and password. The port is 25 at first.
void SetSendMailServer(HSENDMAIL mail, const char16_t* host, uint32_t port, int mode,
                       const char16_t* user, const char16_t* password);
void SetSendMailLoginInfo(HSENDMAIL mail, const char16_t* user, const char16_t* password);
void SetSendMailAuthMode(HSENDMAIL mail, int on);
void SetSendMailPort(HSENDMAIL mail, uint32_t port);

int SetSendMailSender(HSENDMAIL mail, const char16_t* address);
int SetSendMailSenderName(HSENDMAIL mail, const char16_t* name);  // shown before the address
int SetSendMailSubject(HSENDMAIL mail, const char16_t* subject);
int SetSendMailContent(HSENDMAIL mail, const char16_t* text);
// "Ann<ann@example.org>;bob@example.org"
int AddSendMailRecipients(HSENDMAIL mail, const char16_t* list, RECIPIENTS_TYPE type);
int RemSendMailRecipients(HSENDMAIL mail, RECIPIENTS_TYPE type);
int AddSendMailAttachment(HSENDMAIL mail, const char16_t* path);
int RemSendMailAttachment(HSENDMAIL mail);

// Returns 1 when the server has taken the mail for at least one recipient. Waits up to `patience`
// ms for each reply of the server. For the reply to the mail's text, this limit is never below
// KSMTP::kPatience. Another try leaves out the recipients for whom the server has taken the mail,
// and those whom it has refused for good.
int RunSendMail(HSENDMAIL mail, int64_t patience = KSMTP::kPatience);
// May be called from any thread. The running send, and every later one, fails soon.
void CancelSendMail(HSENDMAIL mail);
// The server's reply or our own words. Empty after a success, and when the server fell silent or
// hung up after it had taken the connection.
const char16_t* GetSendMailLastError(HSENDMAIL mail);
// 1 when another try would change nothing: the server has refused the mail for good, or nobody is
// left to get it.
int IsSendMailSettled(HSENDMAIL mail);

// The recipients that the server refused at the last try, and its replies. Valid until the next
// try.
const std::vector<MailRefusal>& GetSendMailRefusals(HSENDMAIL mail);

}  // namespace zn
