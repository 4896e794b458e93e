// The dialogue with a mail server (RFC 5321), with AUTH LOGIN if wanted. Not thread-safe, except
// Cancel. Functions return 1 or 0, and GetLastError tells why.
#pragma once

#include <atomic>

#include "services/mail/mail_message.h"

namespace zn {

struct MailRefusal {
    std::u16string address, reply;
    bool is_for_now() const { return reply.starts_with(u'4'); }
};

class KSMTP {
 public:
    static constexpr int kNoLogin = 0, kAuthLogin = 1;

    KSMTP(const char16_t* host, uint32_t port);
    virtual ~KSMTP();

    void SetServerProperties(const char16_t* host, uint32_t port);
    const std::u16string& GetServerHostName() const { return host_; }
    uint32_t GetPort() const { return port_; }
    int GetAuthMode() const { return auth_mode_; }
    void SetAuthMode(int mode) { auth_mode_ = mode; }                 // before Connect
    int SetAuthInfo(const char16_t* user, const char16_t* password);  // sent as UTF-8
    static constexpr int64_t kPatience = 100'000;
    // How long to wait for each reply, and for a server that takes no data. The limit for the reply
    // to the mail's text is never below kPatience: if we gave up too early, another try might
    // deliver the mail twice.
    void set_patience(int64_t ms) { patience_ms_ = ms; }

    int Connect();
    // When the server refuses some of the recipients, the others still get the message. Returns 0
    // when it refuses all.
    int SendMessageW(const MailMessage& message);
    // The first step of SendMessageW: makes the text. Returns 0 when the message has no "To".
    virtual int FormatMailMessage(const MailMessage& message);
    const std::vector<MailRefusal>& refusals() const { return refusals_; }  // of the last message
    int Disconnect();
    // May be called from any thread, and is for good: what waits for the server fails, and nothing
    // more is sent.
    void Cancel() { cancelled_ = true; }

    const std::u16string& GetLastError() const { return error_; }

 private:
    int fail(std::u16string error);
    void close();
    bool reach_server();
    bool send(std::string_view text);
    bool read_line(std::string& line, int64_t deadline);
    bool get_response(int expected);
    bool ask(const std::string& command, int expected);
    bool transmit_message(const MailMessage& message);

    std::u16string error_ = u"OK";
    std::u16string host_;
    uint32_t port_ = 0;
    int auth_mode_ = kNoLogin;
    std::string user_, password_;  // in base64
    int64_t patience_ms_ = kPatience;
    std::atomic<bool> cancelled_ = false;
    // -1 when not connected. The connection is also closed when the server does not reply in time:
    // its late reply would be taken for the reply to the next command.
    int socket_ = -1;
    std::string unread_;
    std::vector<MailRefusal> refusals_;
    MailMessage::Text text_;  // of the message that is sent
};

}  // namespace zn
