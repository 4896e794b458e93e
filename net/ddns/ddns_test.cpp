#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "net/ddns/program.h"
#include "net/ddns/update_client.h"
#include "net/sockets/address.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

struct Server {
    Server() : sock(socket(AF_INET, SOCK_DGRAM, 0)) {
        SockAddr any;
        sock_addr_from_str(any, u"127.0.0.1");
        bind(sock, reinterpret_cast<const sockaddr*>(&any), sizeof any);
        const timeval limit{60, 0};
        setsockopt(sock, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    }
    ~Server() { close(sock); }
    std::string hear(int flags = 0) {
        char packet[256];
        const ssize_t n = recv(sock, packet, sizeof packet, flags);
        return n < 0 ? "" : std::string(packet, n);
    }
    const int sock;
};

TEST(DdnsUpdate, TellsTheServerThreeTimesAndSaysGoodbye) {
    Server server;
    ddns_init(u"test");
    EXPECT_EQ(ddns_setup(u"owner", u"secret", u"", 0, 0, 0), 0) << "no server yet";
    EXPECT_EQ(ddns_get_srv_port(), 1055u);
    EXPECT_EQ(ddns_get_clt_port(), 1054u);
    EXPECT_EQ(ddns_get_refresh_time(), 120u);
    ASSERT_EQ(ddns_setup(u"", u"", u"127.0.0.1", sock_port(server.sock), 0, 0), 1);
    EXPECT_EQ(ddns_get_current_status(), 0);

    ddns_req_online();
    EXPECT_EQ(ddns_get_current_status(), 200);
    for (int i = 0; i < 3; ++i) {
        const std::string packet = server.hear();
        ASSERT_EQ(packet.size(), 112u);
        EXPECT_EQ(packet.substr(0, 12), std::string("\1\0\0\0owner\0\0\0", 12));
        EXPECT_EQ(packet.substr(24, 16), std::string("\1\0\0\0\0\0\0\0\1\0\0\0\0\0\0\0", 16));
        EXPECT_EQ(packet.substr(44, 16), std::string("secret\0\0\0\0\0\0\0\0\0\0", 16));
    }
    Server next;
    ASSERT_EQ(ddns_setup(u"", u"", u"", sock_port(next.sock), 0, 0), 1);
    EXPECT_EQ(server.hear()[36], 1);
    EXPECT_EQ(ddns_get_current_status(), 201);
    EXPECT_EQ(server.hear(MSG_DONTWAIT) + next.hear(MSG_DONTWAIT), "");

    ddns_req_online();
    EXPECT_EQ(next.hear()[36], 0);
    ddns_disconnect();
    EXPECT_EQ(ddns_get_current_status(), 201);

    // 0x10000 is cut to port 0, to which nothing can be sent.
    ASSERT_EQ(ddns_setup(u"", u"", u"", 0x10000, 0, 0), 1);
    ddns_req_online();
    EXPECT_EQ(ddns_get_current_status(), 201);
    ddns_disconnect();
}

// A stand-in for the DDNS program. It reports to the test each message that its window gets.
const zntest::Part outside_program("ddns program", [](zntest::Channel& parent) {
    platform::register_class(u"ddns", 0, platform::kDefaultProc);
    platform::CREATESTRUCT how{};
    how.class_name = u"ddns";
    how.title = u"DDNS Client";
    platform::create_window(how);
    parent.say("open");
    platform::MSG message;
    while (platform::get_message(message)) {
        parent.say(std::to_string(message.message) + " " + std::to_string(message.wParam));
        if (message.message == 2077 && message.wParam == 3) return 0;
    }
    return 1;
});

TEST(DdnsProgram, IsSteeredThroughItsWindow) {
    EXPECT_EQ(ddns_close_window(), 0);
    zntest::Process program("ddns program");
    ASSERT_EQ(program.hear(), "open");
    EXPECT_EQ(ddns_show_window(), 1);
    EXPECT_EQ(ddns_re_connect(), 1);
    EXPECT_EQ(ddns_close_window(), 1);
    for (const char* told : {"2077 1", "2077 2", "49152 0", "2524 0", "2077 3"})
        EXPECT_EQ(program.hear(), told);
    EXPECT_EQ(program.wait(), 0);
}

TEST(DdnsProgram, StartsFromItsFolderOrFromWhereItsSettingsSay) {
    // Removes the suite's own program, if it has been built, because it would be started first.
    std::filesystem::remove(platform::root_folder() + "/c/zorvane/znddns");
    EXPECT_EQ(ddns_start_window(), 0);
    const zntest::TempFolder folder;
    const std::string script = folder.path() + "/client";
    const std::string mark = folder.path() + "/started";
    ASSERT_EQ(mkfifo(mark.c_str(), 0600), 0);
    std::ofstream(script) << "#!/bin/sh\necho yes > " << mark << "\n";
    chmod(script.c_str(), 0700);
    EXPECT_EQ(ddns_set_sync_run(platform::suite_path(script).c_str(), 1), 1);
    EXPECT_EQ(ddns_start_window(), 1);
    std::string word;
    std::ifstream(mark) >> word;
    EXPECT_EQ(word, "yes");

    EXPECT_EQ(ddns_set_start_run(u"client", 1), 1);
    EXPECT_EQ(ddns_get_start_run(), 1);
    EXPECT_EQ(ddns_set_start_run(u"", 0), 1);
    EXPECT_EQ(ddns_get_start_run(), 0);
}

}  // namespace
}  // namespace zn
