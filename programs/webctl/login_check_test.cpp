#include "programs/webctl/login_check.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>
#include <thread>
#include <vector>

#include "common/ciphers/cipher.h"

namespace zn {
namespace {

// A recorder that takes one login, and answers what the test says.
class Recorder {
 public:
    Recorder() {
        sockaddr_in own{};
        own.sin_family = AF_INET;
        own.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof own;
        bind(socket_, reinterpret_cast<sockaddr*>(&own), size);
        getsockname(socket_, reinterpret_cast<sockaddr*>(&own), &size);
        listen(socket_, 1);
        port = ntohs(own.sin_port);
    }
    ~Recorder() { close(socket_); }

    void answer(const std::vector<uint8_t>& bytes) {
        const int caller = accept(socket_, nullptr, nullptr);
        heard.resize(1077);
        heard.resize(std::max<ssize_t>(0, recv(caller, heard.data(), heard.size(), MSG_WAITALL)));
        send(caller, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        close(caller);
    }

    uint16_t port = 0;
    std::vector<uint8_t> heard;

 private:
    const int socket_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
};

std::u16string deciphered(const uint8_t* field) {
    char16_t text[264] = {};
    EXPECT_EQ(
        Cipher().Decrypt(kCipherTwofish, field, 528, reinterpret_cast<uint8_t*>(text), nullptr, 0),
        512);
    return text;
}

TEST(LoginCheck, TheRecorderHearsTheLoginAndItsAnswerDecides) {
    constexpr char16_t kNetwork[] =
        u"The recorder does not answer. Does it run, and is the port right?";
    const struct {
        uint8_t magic, kind, result;
        size_t size;
        const char16_t* message;  // null: accepted
    } cases[] = {
        {0xBF, 1, 0, 20, nullptr},
        {0xBF, 1, 4, 20, u"Wrong password."},
        {0xBF, 1, 14, 20, u"The recorder did not take the login."},
        {0xBF, 0, 0, 20, kNetwork},
        {0, 1, 0, 20, kNetwork},
        {0xBF, 1, 0, 19, kNetwork},
    };
    for (const auto& [magic, kind, result, size, message] : cases) {
        Recorder recorder;
        std::vector<uint8_t> answer = {magic, 0,    20,     0, 17, 0, 0, 0, 0, 0,
                                       0,     kind, result, 0, 0,  0, 0, 0, 0, 0};
        answer.resize(size);
        std::jthread thread([&] { recorder.answer(answer); });
        const LoginCheck check = check_login("127.0.0.1", recorder.port, u"ann", u"");
        thread.join();
        EXPECT_EQ(check.accepted, !message);
        EXPECT_EQ(std::u16string(check.message ? check.message : u""), message ? message : u"");
        ASSERT_EQ(recorder.heard.size(), 1077u);
        constexpr uint8_t kBegin[20] = {0xBF, 0, 0x14, 0, 0x21, 4};
        EXPECT_EQ(memcmp(recorder.heard.data(), kBegin, sizeof kBegin), 0);
        EXPECT_EQ(deciphered(&recorder.heard[20]), u"ann");
        EXPECT_EQ(deciphered(&recorder.heard[548]), u"");
    }
}

}  // namespace
}  // namespace zn
