// Starts znddns as the recorder does, and plays the service to which znddns tells the PC's address.
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include "config/records/network.h"
#include "config/setup_manager.h"
#include "net/ddns/program.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

// A service that answers "good" to everything, and returns what it was asked.
class NameService {
 public:
    NameService() : listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), length), 0);
        EXPECT_EQ(listen(listener_, 10), 0);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &length);
        port_ = ntohs(address.sin_port);
    }
    ~NameService() { close(listener_); }

    uint16_t port() const { return port_; }

    std::string next_request() {
        const int peer = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
        std::string request;
        char bytes[1024];
        ssize_t got;
        while (request.find("\r\n\r\n") == request.npos &&
               (got = read(peer, bytes, sizeof bytes)) > 0) {
            request.append(bytes, got);
        }
        constexpr char kAnswer[] = "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\ngood";
        EXPECT_GT(write(peer, kAnswer, sizeof kAnswer - 1), 0);
        close(peer);
        return request;
    }

 private:
    const int listener_;
    uint16_t port_ = 0;
};

void use_recorder_settings() {
    SetupManager::SetRepositoryName(
        (std::u16string(platform::kProgramFolder) + u"\\setup").c_str());
}

const zntest::Part starter("starter", [](zntest::Channel& parent) {
    parent.say(std::to_string(ddns_start_window()));
    parent.hear();
    return 0;
});

TEST(DdnsProgram, TellsTheServiceAgainAndAgainAndEndsWithItsStarter) {
    NameService service;
    use_recorder_settings();
    cfgSET_DDNS settings{.szAccountId = u"ann@shop.example",
                         .szPassword = u"open sesame",
                         .uRefreshTime = 1,
                         .bsyncStart = 2};
    settings.szHostAddr =
        platform::to_utf16("http://127.0.0.1:" + std::to_string(service.port()) + "/update?host=a")
            .c_str();
    ASSERT_EQ(SetupManager().Save(&settings, kSetupDdns), kSetupDone);

    zntest::Process recorder("starter");
    ASSERT_EQ(recorder.hear(), "1");
    const std::string request = service.next_request();
    EXPECT_TRUE(request.starts_with("GET /update?host=a HTTP/1.1\r\n")) << request;
    EXPECT_NE(request.find("Authorization: Basic YW5uQHNob3AuZXhhbXBsZTpvcGVuIHNlc2FtZQ==\r\n"),
              request.npos)
        << request;
    EXPECT_FALSE(service.next_request().empty()) << "after its refresh time";

    // A second program waits while the first one runs, and takes over when the starter of the first
    // is killed.
    ASSERT_EQ(ddns_start_window(), 1);
    recorder.kill();
    settings.szHostAddr =
        platform::to_utf16("http://127.0.0.1:" + std::to_string(service.port()) + "/second")
            .c_str();
    settings.uRefreshTime = 3600;
    ASSERT_EQ(SetupManager().Save(&settings, kSetupDdns), kSetupDone);
    while (!service.next_request().starts_with("GET /second ")) {
    }
    // Tries again, because znddns may send its first update before it has a window.
    while (!ddns_close_window()) usleep(10'000);
}

// The server that znddns informs when the settings name it without "http://" or "https://".
class UpdateServer {
 public:
    UpdateServer() : socket_(socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        EXPECT_EQ(bind(socket_, reinterpret_cast<sockaddr*>(&address), length), 0);
        getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &length);
        port_ = ntohs(address.sin_port);
    }
    ~UpdateServer() { close(socket_); }

    uint16_t port() const { return port_; }

    // "+name" when the client of that name is online, "-name" when it says goodbye.
    std::string next() {
        char packet[112] = {};
        EXPECT_EQ(recv(socket_, packet, sizeof packet, 0), std::ssize(packet));
        return (packet[36] ? "-" : "+") + std::string(packet + 4);
    }

 private:
    const int socket_;
    uint16_t port_ = 0;
};

TEST(DdnsProgram, ChangesItsAccountOnceAndComesBackToAServer) {
    UpdateServer server;
    use_recorder_settings();
    cfgSET_DDNS settings{.szAccountId = u"a long name",
                         .szPassword = u"password",
                         .szHostAddr = u"127.0.0.1",
                         .uServerPort = server.port(),
                         .uRefreshTime = 1,
                         .bsyncStart = 2};
    const auto save = [&] {
        ASSERT_EQ(SetupManager().Save(&settings, kSetupDdns), kSetupDone);
        ddns_re_connect();
    };
    save();
    ASSERT_EQ(ddns_start_window(), 1);
    EXPECT_EQ(server.next(), "+a long name");

    settings.szAccountId = u"short";
    save();
    while (server.next() != "-a long name") {
    }
    for (int i = 0; i < 6; ++i) EXPECT_EQ(server.next(), "+short");

    settings.szHostAddr = u"";
    save();
    while (server.next() != "-short") {
    }
    settings.szHostAddr = u"127.0.0.1";
    save();
    EXPECT_EQ(server.next(), "+short");
    while (!ddns_close_window()) usleep(10'000);
}

}  // namespace
}  // namespace zn
