#include "services/mail/smtp_client.h"

#include <algorithm>
#include <utility>

#include "common/time/clocks.h"
#include "net/sockets/address.h"
#include "platform/text/utf.h"
#include "services/mail/mail_text.h"

namespace zn {
namespace {

enum Reply {
    kReady = 220,
    kGoodbye = 221,
    kLoggedIn = 235,
    kDone = 250,
    kTellMore = 334,
    kSendData = 354,
};

constexpr int kLookMs = 100;  // how often to look whether the send was cancelled
constexpr size_t kLongestReplyLine = 1024;

// Doubles a dot at the start of a line. The server removes the first dot of a line, and takes a
// line with a single dot for the end of the mail.
std::string cook_body(std::string_view body) {
    std::string cooked;
    for (const char c : body) {
        if (c == '.' && (cooked.empty() || cooked.back() == '\n')) cooked += '.';
        cooked += c;
    }
    return cooked;
}

void wait_until_writable(int sock) {
    SockSet writable;
    writable.add(sock);
    sock_select(nullptr, &writable, nullptr, kLookMs);
}

}  // namespace

KSMTP::KSMTP(const char16_t* host, uint32_t port) { SetServerProperties(host, port); }
KSMTP::~KSMTP() { Disconnect(); }

void KSMTP::SetServerProperties(const char16_t* host, uint32_t port) {
    if (!host) return;
    host_ = host;
    port_ = port;
}

int KSMTP::SetAuthInfo(const char16_t* user, const char16_t* password) {
    if (!user || !password) return 0;
    user_ = base64(platform::to_utf8(user));
    password_ = base64(platform::to_utf8(password));
    return 1;
}

int KSMTP::Connect() {
    constexpr uint32_t kNonBlocking = 1;
    if (socket_ >= 0) return 1;
    refusals_.clear();
    socket_ = sock_open(0, kSockTcp, kNonBlocking);
    if (socket_ < 0) return fail(u"Unable to create the socket.");
    if (!reach_server()) return fail(u"Unable to connect to server");
    char16_t own_name[128] = u"localhost";
    sock_hostname(own_name);
    // Servers offer a login only to those who greet them with EHLO, which old ones do not know.
    const bool is_taken = get_response(kReady) &&
                          ((auth_mode_ == kAuthLogin && ask("EHLO " + one_line(own_name), kDone)) ||
                           ask("HELO " + one_line(own_name), kDone));
    if (is_taken) return 1;
    // The error begins with words of our own: a bare "554 ..." would count as a refusal of the mail
    // (IsSendMailSettled), which the server has not even seen.
    return fail(error_.empty() ? u"Server did not respond."
                               : u"The server takes no connection: " + error_);
}

int KSMTP::SendMessageW(const MailMessage& message) {
    if (socket_ < 0) return fail(u"Must be connected");
    return FormatMailMessage(message) && transmit_message(message);
}

int KSMTP::FormatMailMessage(const MailMessage& message) {
    if (message.GetNumRecipients(kMailTo) > 0) {
        text_ = message.FormatMessageW();
        return 1;
    }
    error_ = u"No Recipients";
    return 0;
}

int KSMTP::Disconnect() {
    const bool parted = socket_ < 0 || ask("QUIT", kGoodbye);
    close();
    return parted;
}

bool KSMTP::transmit_message(const MailMessage& message) {
    refusals_.clear();
    if (auth_mode_ == kAuthLogin &&
        !(ask("AUTH LOGIN", kTellMore) && ask(user_, kTellMore) && ask(password_, kLoggedIn))) {
        return false;
    }
    if (!ask("MAIL From: <" + one_line(message.sender) + '>', kDone)) return false;
    int taken = 0;
    for (const RECIPIENTS_TYPE type : {kMailTo, kMailCc, kMailBcc}) {
        std::u16string address, name;
        for (int i = 0; message.GetRecipient(address, name, i, type); ++i) {
            if (message.settled.contains(address)) continue;
            if (ask("RCPT TO: <" + one_line(address) + '>', kDone)) {
                ++taken;
            } else if (socket_ >= 0) {
                refusals_.push_back({address, error_});
            } else {
                return false;
            }
        }
    }
    if (!taken) {
        // Reports a refusal that is only for now, if there is one: it makes another try worth
        // while.
        for (const MailRefusal& refusal : refusals_)
            if (refusal.is_for_now()) error_ = refusal.reply;
        return false;
    }
    if (!ask("DATA", kSendData)) return false;
    const int64_t usual = std::exchange(patience_ms_, std::max(patience_ms_, kPatience));
    const bool done = ask(text_.header + cook_body(text_.body) + "\r\n.", kDone);
    patience_ms_ = usual;
    return done;
}

// ---- The connection

int KSMTP::fail(std::u16string error) {
    error_ = std::move(error);
    close();
    return 0;
}

void KSMTP::close() {
    if (socket_ >= 0) sock_close(socket_);
    socket_ = -1;
    unread_.clear();
}

bool KSMTP::reach_server() {
    constexpr int kConnecting = 0, kConnected = 1;
    constexpr int64_t kConnectMs = 20'000;
    const int64_t deadline = hqtime_now_ms() + std::min(kConnectMs, patience_ms_);
    const auto is_left = [&] { return cancelled_ || hqtime_now_ms() > deadline; };
    SockAddr server;
    if (port_ > UINT16_MAX || !sock_addrbyname(server, host_.c_str(), is_left)) return false;
    // A port that was typed behind the server's name counts.
    if (!sock_getport(server)) sock_setport(server, static_cast<uint16_t>(port_));
    if (!sock_connect_async(socket_, server, std::max<int64_t>(deadline - hqtime_now_ms(), 1)))
        return false;
    while (sock_async_stat(socket_) == kConnecting && !cancelled_) wait_until_writable(socket_);
    return sock_async_stat(socket_) == kConnected;
}

bool KSMTP::ask(const std::string& command, int expected) {
    if (socket_ < 0) return false;
    return send(command + kLineEnd) ? get_response(expected) : fail(u"");
}

bool KSMTP::send(std::string_view text) {
    constexpr size_t kPiece = 4096;  // with a limit on the bandwidth, a larger one waits too long
    for (int64_t last_taken = hqtime_now_ms(); !text.empty();) {
        if (cancelled_ || hqtime_now_ms() - last_taken > patience_ms_) return false;
        const int sent = sock_send(socket_, text.data(), std::min(text.size(), kPiece));
        if (sent < 0) return false;
        if (sent == 0) wait_until_writable(socket_);
        if (sent > 0) last_taken = hqtime_now_ms();
        text.remove_prefix(sent);
    }
    return true;
}

bool KSMTP::read_line(std::string& line, int64_t deadline) {
    size_t end;
    while ((end = unread_.find('\n')) == unread_.npos) {
        if (cancelled_ || hqtime_now_ms() > deadline || unread_.size() > kLongestReplyLine) {
            return false;
        }
        char block[1024];
        const int size = sock_recv(socket_, block, sizeof block);  // waits a little
        if (size < 0) return false;
        unread_.append(block, size);
    }
    line = unread_.substr(0, end + 1);
    unread_.erase(0, end + 1);
    return true;
}

// A reply is judged by its last line; the lines before it have a hyphen after their code. The first
// digit decides: a recipient is accepted with 250, but also with 251.
bool KSMTP::get_response(int expected) {
    const int64_t deadline = hqtime_now_ms() + patience_ms_;
    std::string line;
    do {
        if (!read_line(line, deadline)) return fail(u"");
    } while (line.size() > 3 && line[3] == '-');
    if (line.front() == '0' + expected / 100) return true;
    error_ = platform::to_utf16(line);
    return false;
}

}  // namespace zn
