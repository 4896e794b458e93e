#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "platform/text/format.h"
#include "services/mail/mail_text.h"
#include "services/mail/mime_message.h"
#include "services/mail/send_mail.h"
#include "services/mail/smtp_client.h"
#include "services/mail/test_server.h"

namespace zn {
namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::Not;

TEST(MailText, HeaderAndParts) {
    setenv("TZ", "America/Lima", 1);
    const std::string bytes(108, 0);
    fs_replace_file(u"C:\\shot.jpg", bytes.data(), bytes.size());
    MIMEMessage mail;
    mail.sender = u"dvr@shop";
    mail.subject = u"Alarm\r\nBcc: thief@x";
    mail.body = u" one\ntwo ";
    EXPECT_TRUE(mail.AddMultipleRecipients(u"Ann<ann@x>;bob@x", kMailTo));
    EXPECT_FALSE(mail.AddMultipleRecipients(u"cy@x;Dee<dee@x", kMailCc));
    mail.AddRecipient(u"hidden@x", u"", kMailBcc);
    mail.AddMIMEPart(u"C:\\shot.jpg", MIMEMessage::kAttachment);
    const std::string first_try = mail.FormatMessageW().header;
    const MailMessage::Text text = mail.FormatMessageW();
    unsetenv("TZ");

    const std::string boundary = "XR_MAIL_PaRt_BoUnDaRy_05151998",
                      line = std::string(72, 'A') + "\r\n";
    EXPECT_THAT(text.header,
                MatchesRegex("From: dvr@shop\r\nTo: Ann<ann@x>,<bob@x>\r\nCc: <cy@x>\r\n"
                             "Date: ..., .. ... 2... ..:..:.. -0500\r\n"
                             "Message-ID: <[0-9A-Fa-f-]+@shop>\r\nSubject: AlarmBcc: thief@x\r\n"
                             "X-Mailer: XR Mail\r\nMIME-Version: 1.0\r\n"
                             "Content-Type: multipart/mixed; boundary=" +
                             boundary + "\r\n\r\n"));
    EXPECT_THAT(text.header, HasSubstr(first_try.substr(first_try.find("Message-ID"), 50)));
    EXPECT_EQ(text.body,
              "This is a multi-part message in MIME format.\r\n\r\n--" + boundary +
                  "\r\nContent-Type: text/plain\r\nContent-Transfer-Encoding: 7Bit\r\n\r\n"
                  "one\r\ntwo\r\n--" +
                  boundary +
                  "\r\nContent-Type: application/octet-stream; file=shot.jpg\r\n"
                  "Content-Transfer-Encoding: base64\r\n"
                  "Content-Disposition: attachment; filename=shot.jpg\r\n\r\n" +
                  line + line + "\r\n\r\n--" + boundary + "--\r\n");
}

TEST(MailText, ForeignLettersAndLongLines) {
    MIMEMessage mail;
    mail.subject = mail.body = u"Tür";
    mail.sender = u"dvr@shop", mail.sender_name = u"Shop, \"main\"";
    mail.AddMIMEPart(u"C:\\Tür 1.jpg", MIMEMessage::kAttachment);
    const MailMessage::Text text = mail.FormatMessageW();
    EXPECT_THAT(text.header, HasSubstr("Subject: =?utf-8?B?VMO8cg==?=\r\n"));
    EXPECT_THAT(text.header, Not(HasSubstr("Cc:")));
    EXPECT_THAT(text.header, HasSubstr("From: \"Shop, \\\"main\\\"\"<dvr@shop>\r\n"));
    EXPECT_THAT(text.body, HasSubstr("utf-8\r\nContent-Transfer-Encoding: base64\r\n\r\nVMO8cg=="));
    EXPECT_THAT(text.body, HasSubstr("filename*=utf-8''T%C3%BCr%201.jpg\r\n"));

    EXPECT_EQ(wrap_lines("ab cd ef\r\nabcde\r\nabcdefgh ij k", 5),
              "ab cd\r\nef\r\nabcde\r\nabcdefgh\r\nij k");
}

using Server = zntest::MailServer;
using zntest::Replies;

auto mail_for(const Server& server, int mode = 1) {
    std::unique_ptr<SendMail, decltype(&DestroySendMail)> mail(CreateSendMail(), DestroySendMail);
    SetSendMailServer(mail.get(), u"127.0.0.1", server.port, mode, u"user", u"pw");
    SetSendMailSender(mail.get(), u"dvr@shop\r\nRSET");
    SetSendMailContent(mail.get(), u".\r\n.profile\n.\nend");
    AddSendMailRecipients(mail.get(), u"cy@x", kMailBcc);
    AddSendMailRecipients(mail.get(), u"Ann<ann@x>", kMailTo);
    return mail;
}

TEST(SendMail, TheDialogue) {
    Server server(Replies{{"RCPT TO: <cy@x>", "550 who?\r\n"}});
    const auto for_two = mail_for(server);
    EXPECT_TRUE(RunSendMail(for_two.get()));
    ASSERT_EQ(GetSendMailRefusals(for_two.get()).size(), 1u);
    EXPECT_EQ(GetSendMailRefusals(for_two.get())[0].address, u"cy@x");
    EXPECT_EQ(GetSendMailRefusals(for_two.get())[0].reply, u"550 who?\r\n");
    const std::string heard = server.heard();
    EXPECT_THAT(heard,
                HasSubstr("\r\nAUTH LOGIN\r\ndXNlcg==\r\ncHc=\r\nMAIL From: <dvr@shopRSET>\r\n"
                          "RCPT TO: <ann@x>\r\nRCPT TO: <cy@x>\r\nDATA\r\nFrom: "));
    EXPECT_THAT(heard, HasSubstr("\r\n\r\n..\r\n..profile\r\n..\r\nend\r\n"));
    EXPECT_TRUE(heard.starts_with("EHLO "));
    EXPECT_THAT(heard, EndsWith("--\r\n\r\n.\r\nQUIT\r\n"));

    Server old(Replies{{"EHLO", "500 what?\r\n"}, {"RCPT", "251 will forward\r\n"}});
    EXPECT_TRUE(RunSendMail(mail_for(old).get()));

    Server foreign(Replies{{"VMO8", "334 \r\n"}, {"w7Y=", "235 in\r\n"}});
    const auto by_foreigner = mail_for(foreign);
    SetSendMailLoginInfo(by_foreigner.get(), u"Tür", u"ö");
    EXPECT_TRUE(RunSendMail(by_foreigner.get()));

    Server without_login;
    EXPECT_TRUE(RunSendMail(mail_for(without_login, 5).get()));
    EXPECT_THAT(without_login.heard(), Not(HasSubstr("AUTH")));

    Server relay;
    const auto to_relay = mail_for(relay);
    SetSendMailServer(to_relay.get(), platform::format(u"127.0.0.1:%d", relay.port).c_str(), 25, 5,
                      u"", u"");
    EXPECT_TRUE(RunSendMail(to_relay.get()));

    Server for_nobody;
    const auto mail = mail_for(for_nobody);
    RemSendMailRecipients(mail.get(), kMailTo);
    EXPECT_FALSE(RunSendMail(mail.get()));
    EXPECT_EQ(std::u16string(GetSendMailLastError(mail.get())), u"No Recipients");
    EXPECT_THAT(for_nobody.heard(), EndsWith("QUIT\r\n"));
}

TEST(SendMail, ServersThatFail) {
    const struct {
        std::string command, reply;
        std::u16string error;
    } cases[] = {
        {"", Server::kHangUp, u"Server did not respond."},
        {"", std::string(3000, 'x'), u"Server did not respond."},
        {"", "554 blocked\r\n", u"The server takes no connection: 554 blocked\r\n"},
        {"MAIL", "nonsense\r\n", u"nonsense\r\n"},
        {"AUTH", "502-not\r\n502 here\r\n", u"502 here\r\n"},
        {"RCPT", Server::kHangUp, u""},
        {"RCPT", "550 who?\r\n", u"550 who?\r\n"},
        {"From", "552 too large\r\n", u"552 too large\r\n"},
    };
    for (const auto& [command, reply, error] : cases) {
        Server server(Replies{{command, reply}});
        const auto mail = mail_for(server);
        EXPECT_FALSE(RunSendMail(mail.get())) << command;
        EXPECT_EQ(GetSendMailLastError(mail.get()), error) << command;
    }
    // It may take the mail later.
    for (const Replies& refusal :
         {Replies{{"", "554 blocked\r\n"}},
          Replies{{"EHLO", "550 blocked\r\n"}, {"HELO", "550 blocked\r\n"}}}) {
        Server server(refusal);
        const auto mail = mail_for(server);
        EXPECT_FALSE(RunSendMail(mail.get()) || IsSendMailSettled(mail.get()));
    }
}

TEST(SendMail, ASilentServerIsGivenUpOrCancelled) {
    {
        Server server(Replies{{"HELO", Server::kSilence}});
        KSMTP client(u"127.0.0.1", server.port);
        client.set_patience(200);
        EXPECT_FALSE(client.Connect());
    }
    Server server(Replies{{"From", Server::kSilence}});
    const auto mail = mail_for(server);
    auto sent = std::async(std::launch::async, [&] { return RunSendMail(mail.get()); });
    server.fell_silent.get_future().wait();
    CancelSendMail(mail.get());
    EXPECT_EQ(sent.wait_for(std::chrono::seconds(60)), std::future_status::ready);
    EXPECT_FALSE(sent.get());
}

}  // namespace
}  // namespace zn
