#include "programs/webctl/login_check.h"

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>

#include "common/ciphers/cipher.h"
#include "platform/machine/host_lookup.h"

namespace zn {
namespace {

using Clock = std::chrono::steady_clock;

constexpr auto kLimit = std::chrono::seconds(8);  // a recorder may accept and stay silent
constexpr uint8_t kMagic = 0xBF;
constexpr uint32_t kLoginRequest = 0, kLoginAnswer = 0x01000000;
constexpr char16_t kNetworkCheck[] =
    u"The recorder does not answer. Does it run, and is the port right?";

#pragma pack(push, 1)
struct Header {
    uint8_t magic = kMagic, reserved = 0;
    uint16_t header_length = sizeof(Header);
    int32_t body_length = 0;
    uint32_t code = 0;
    int32_t result = 0, reserved_too = 0;
};
static_assert(sizeof(Header) == 20);

struct LoginPacket {
    Header header{.body_length = sizeof(LoginPacket) - sizeof(Header), .code = kLoginRequest};
    uint8_t id[528], password[528];
    uint8_t end = 0;
};
static_assert(sizeof(LoginPacket) == 1077);
#pragma pack(pop)

bool encipher(std::u16string_view text, uint8_t (&field)[528]) {
    char16_t plain[256] = {};
    text.copy(plain, std::size(plain) - 1);
    return Cipher().Encrypt(kCipherTwofish, reinterpret_cast<const uint8_t*>(plain), sizeof plain,
                            field, nullptr, 0) == sizeof field;
}

const char16_t* refusal_text(int32_t result) {
    constexpr const char16_t* kRefused = u"The recorder did not take the login.";
    constexpr const char16_t* kOldPassword = u"The password must be changed at the recorder.";
    constexpr const char16_t* kTexts[] = {
        kRefused,
        kRefused,
        u"The recorder does not know this user.",
        u"Wrong password.",
        u"This account is switched off.",
        u"This account cannot be used on this date.",
        u"This account cannot be used at this hour.",
        kOldPassword,
        kRefused,
        kRefused,
        u"The recorder does not allow connections from other PCs.",
        u"The recorder takes no more connections. Try again later.",
        kOldPassword};
    const bool is_known = result >= 1 && result <= std::ssize(kTexts);
    return is_known ? kTexts[result - 1] : kRefused;
}

// A connection that is given up at a certain time, whatever it is waiting for.
class Line {
 public:
    explicit Line(const std::stop_token& stop) : stop_(stop) {}
    ~Line() { close(socket_); }

    bool connect(const std::string& address, uint16_t port) {
        sockaddr_in to{
            .sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {}, .sin_zero = {}};
        if (inet_pton(AF_INET, address.c_str(), &to.sin_addr) != 1) return false;
        if (::connect(socket_, reinterpret_cast<const sockaddr*>(&to), sizeof to) == 0) return true;
        int error = 0;
        socklen_t size = sizeof error;
        return errno == EINPROGRESS && wait(POLLOUT) &&
               getsockopt(socket_, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
    }

    bool send(const void* data, size_t size) {
        return move(data, size, POLLOUT, [&](const char* at, size_t rest) {
            return ::send(socket_, at, rest, MSG_NOSIGNAL);
        });
    }

    bool receive(void* data, size_t size) {
        return move(data, size, POLLIN, [&](const char* at, size_t rest) {
            return recv(socket_, const_cast<char*>(at), rest, 0);
        });
    }

 private:
    bool wait(short event) const {
        constexpr int kMoment = 100;  // ms
        pollfd line{socket_, event, 0};
        while (!stop_.stop_requested() && Clock::now() < end_) {
            if (poll(&line, 1, kMoment) == 1) return true;
        }
        return false;
    }

    template <class Step>
    bool move(const void* data, size_t size, short event, Step step) const {
        for (const char* at = static_cast<const char*>(data); size > 0;) {
            if (!wait(event)) return false;
            const ssize_t moved = step(at, size);
            if (moved == 0 || (moved < 0 && errno != EAGAIN && errno != EINTR)) return false;
            if (moved > 0) at += moved, size -= moved;
        }
        return true;
    }

    const std::stop_token stop_;
    const int socket_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const Clock::time_point end_ = Clock::now() + kLimit;
};

}  // namespace

std::string address_of(const std::string& host, const std::stop_token& stop) {
    const auto is_left = [&] { return stop.stop_requested(); };
    const auto found = platform::look_up_host(host, is_left, AF_INET).addresses;
    if (!found) return "";
    char text[INET_ADDRSTRLEN] = "";
    inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr, text,
              sizeof text);
    return text;
}

LoginCheck check_login(const std::string& address, uint16_t port, std::u16string_view id,
                       std::u16string_view password, const std::stop_token& stop) {
    LoginPacket request;
    if (!encipher(id, request.id) || !encipher(password, request.password)) return {};
    Line line(stop);
    if (!line.connect(address, port)) return {false, kNetworkCheck};
    Header answer;
    if (!line.send(&request, sizeof request) || !line.receive(&answer, sizeof answer) ||
        answer.magic != kMagic || answer.header_length != sizeof answer ||
        answer.code != kLoginAnswer)
        return {false, kNetworkCheck};
    if (answer.result != 0) return {false, refusal_text(answer.result)};
    return {true, nullptr};
}

}  // namespace zn
