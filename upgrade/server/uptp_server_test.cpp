#include "upgrade/server/uptp_server.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "platform/windows/message.h"
#include "upgrade/messages/window_messages.h"

namespace zn {
namespace {

using Bytes = std::vector<uint8_t>;

Bytes bytes(std::initializer_list<const char*> parts) {
    Bytes result;
    for (const std::string_view part : parts) {
        for (size_t i = 0; i + 1 < part.size(); i += 2)
            result.push_back(std::stoi(std::string(part.substr(i, 2)), nullptr, 16));
    }
    return result;
}

const Bytes kAsk = bytes({"bf001400", "00000000", "00000a00", "00000000", "00000000"});
const Bytes kFailed = bytes({"bf001400", "00000000", "02000a02", "01000000", "00000000"});
const Bytes kInstalled = bytes({"bf001400", "00000000", "02000a02", "00000000", "00000000"});
const Bytes kBusy = bytes({"bf001400", "00000000", "03000a02", "11000000", "00000000"});

Bytes package(std::u16string_view name, const Bytes& file) {
    Bytes body = package_head(name, file.size());
    body.insert(body.end(), file.begin(), file.end());
    return *uptp_packet(kUptpPackage, 0, body);
}

class Client {
 public:
    explicit Client(uint16_t port) {
        sockaddr_in address{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}};
        connected_ = connect(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
    }
    ~Client() { close(socket_); }

    bool connected() const { return connected_; }
    ipkey key() const {
        sockaddr_in own{};
        socklen_t size = sizeof own;
        getsockname(socket_, reinterpret_cast<sockaddr*>(&own), &size);
        return {ntohl(own.sin_addr.s_addr), ntohs(own.sin_port)};
    }
    void say(std::span<const uint8_t> text) {
        while (!text.empty()) {
            const ssize_t sent = send(socket_, text.data(), text.size(), MSG_NOSIGNAL);
            if (sent <= 0) return;
            text = text.subspan(sent);
        }
    }
    // Returns fewer bytes when the other side has closed.
    Bytes hear(size_t size) {
        Bytes text(size);
        size_t length = 0;
        for (ssize_t got; length < size; length += got) {
            got = recv(socket_, text.data() + length, size - length, 0);
            if (got <= 0) break;
        }
        text.resize(length);
        return text;
    }

 private:
    const int socket_ = socket(AF_INET, SOCK_STREAM, 0);
    bool connected_;
};

// An agent's window with its server, on the test's thread.
class Agent : public testing::Test {
 protected:
    Agent() : window_(new_window()) {
        fs_del_dir(kFolder, 1, 0);
        EXPECT_EQ(server_.StartUp(window_), 0u);
        EXPECT_EQ(server_.SetSavePath(kFolder), 0u);
        EXPECT_EQ(server_.ChangePort(0), 0u);
    }
    ~Agent() override { platform::destroy_window(window_); }

    // Answers requests for the version until the window gets `message`.
    platform::MSG wait_for(uint32_t message) {
        for (platform::MSG told; platform::get_message(told);) {
            if (told.message == WM_ZNUPGREMOTE_VERSION) {
                const Bytes block = version_block(u"TQM", u"DVR16", u"1.0.3.0.20070930");
                server_.SetVersion(block.data(), block.size());
            }
            if (told.message == message) return told;
        }
        return {};
    }
    static std::set<std::string> files() {
        std::set<std::string> names;
        for (const auto& entry :
             std::filesystem::directory_iterator(platform::native_path(kFolder)))
            names.insert(entry.path().filename());
        return names;
    }

    static platform::HWND new_window() {
        platform::register_class(u"agent", 0, platform::kDefaultProc);
        return platform::create_window({u"agent", u"", 0, 0, {}, nullptr, 0, nullptr});
    }

    static constexpr char16_t kFolder[] = u"C:\\zorvane\\Downloaded";
    const platform::HWND window_;
    UptpServer server_;
};

TEST_F(Agent, TellsItsVersionTakesAPackageAndTellsTheResult) {
    Client client(server_.GetPort());
    client.say(std::span(kAsk).first(7));
    wait_for(WM_ZNUPGREMOTE_ACCEPTED);
    client.say(std::span(kAsk).subspan(7));
    wait_for(WM_ZNUPGREMOTE_VERSION);
    const Bytes answer = client.hear(80);
    EXPECT_EQ(Bytes(answer.begin(), answer.begin() + 22),
              bytes({"bf001400", "3c000000", "00000a01", "00000000", "00000000", "0800"}));
    const auto info = read_version_block(std::span(answer).subspan(20));
    ASSERT_TRUE(info);
    EXPECT_EQ(std::u16string(info->version), u"1.0.3.0.20070930");

    client.say(bytes({"bf001400", "15000000", "01000a01", "00000000", "00000000", "03000000",
                      "0a00", "61002e007a00690070000000", "010203"}));
    const platform::MSG told = wait_for(WM_ZNUPGREMOTE_COMPLETED);
    std::ifstream file(platform::native_path(server_.GetPkgPath()));
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), "\1\2\3");

    // Until this package is installed, the server refuses others, and writes none to the disk.
    client.say(package(u"a.zip", Bytes(100000, 7)));
    EXPECT_EQ(client.hear(20), kFailed);
    EXPECT_EQ(files(), std::set<std::string>{"a.zip"});
    EXPECT_EQ(std::filesystem::file_size(platform::native_path(server_.GetPkgPath())), 3u);
    UptpPstMsg(&server_, kUptpInstallCompleted, told.wParam, told.lParam);
    EXPECT_EQ(client.hear(20), kInstalled);

    client.say(package(u"b.zip", Bytes(100000, 7)));
    wait_for(WM_ZNUPGREMOTE_COMPLETED);
    EXPECT_EQ(std::filesystem::file_size(platform::native_path(server_.GetPkgPath())), 100000u);
}

TEST_F(Agent, ClosesWhatItDoesNotUnderstandAndKeepsNoFile) {
    Bytes huge = package(u"a", {1});
    huge[7] = 0x50;
    Bytes short_file = package(u"a", {1});
    ++short_file[20];
    Bytes unended = package(u"a", {1});
    unended[28] = 'b';
    Bytes magic = kAsk, code = kAsk, answer = package(u"a", {1});
    ++magic[0];
    ++code[8];
    answer[8] = 2;
    for (const Bytes& packet :
         {huge, short_file, unended, magic, code, answer, package(u"", {1}), package(u"..", {1}),
          package(u"a\\b", {1}), package(u"a/b", {1}), package(u"c:x", {1})}) {
        Client client(server_.GetPort());
        client.say(packet);
        EXPECT_EQ(client.hear(1), Bytes()) << testing::PrintToString(packet);
    }
    {
        Client client(server_.GetPort());
        client.say(package(std::u16string(300, 'x'), {1}));
        EXPECT_EQ(client.hear(21), kFailed) << "no file can have that name";
    }
    {
        Client client(server_.GetPort());  // leaves in the middle of the package
        client.say(std::span<const uint8_t>(package(u"half", Bytes(200000))).first(150000));
    }
    wait_for(WM_ZNUPGREMOTE_DISCONNECTED);
    server_.CleanUp();
    EXPECT_EQ(files(), std::set<std::string>());
}

TEST_F(Agent, RefusesAPackageAtItsHeadWhenItTakesNone) {
    server_.takes_packages = [] { return false; };
    Client client(server_.GetPort());
    client.say(std::span<const uint8_t>(package(u"a", Bytes(100000))).first(100));
    EXPECT_EQ(client.hear(21), kFailed);
    EXPECT_EQ(files(), std::set<std::string>());
}

TEST_F(Agent, RefusesWhatTheDriveHasNoRoomFor) {
    const platform::Drive drive = *platform::find_drive(u'C');
    platform::Drive small = drive;
    small.limit = 1 << 20;
    ASSERT_TRUE(platform::set_drive(small));
    Client client(server_.GetPort());
    client.say(package(u"a", Bytes(2 << 20)));
    EXPECT_EQ(client.hear(21), kFailed);
    EXPECT_EQ(files(), std::set<std::string>());
    platform::set_drive(drive);
}

TEST_F(Agent, ServesOneClientAndTellsTheOthersToComeAgain) {
    auto first = std::make_unique<Client>(server_.GetPort());
    wait_for(WM_ZNUPGREMOTE_ACCEPTED);
    std::vector<std::unique_ptr<Client>> others;
    for (int i = 0; i < 5; ++i) {
        others.push_back(std::make_unique<Client>(server_.GetPort()));
        others.back()->say(kAsk);
        EXPECT_EQ(others.back()->hear(21), kBusy);
    }
    // Whether the client has this slot. Also true when it has none any more: the server disconnects
    // it after 5 seconds, which may have passed on a slow PC.
    const auto stands_at = [&](const Client& client, uint32_t slot) {
        uint32_t place;
        return server_.GetIndex(client.key(), place) != 0 || place == slot << 16;
    };
    EXPECT_TRUE(stands_at(*others[0], 2));
    // When the first client leaves, the others move up by one slot. They were told to come again
    // and have not disconnected, but a new client is served all the same.
    first.reset();
    wait_for(WM_ZNUPGREMOTE_DISCONNECTED);
    EXPECT_TRUE(stands_at(*others[0], 1));
    Client next(server_.GetPort());
    next.say(kAsk);
    wait_for(WM_ZNUPGREMOTE_VERSION);
    EXPECT_EQ(next.hear(80).size(), 80u);
}

TEST_F(Agent, MovesToAnotherPortWhenNobodyIsServed) {
    const uint16_t old = server_.GetPort();
    auto client = std::make_unique<Client>(old);
    wait_for(WM_ZNUPGREMOTE_ACCEPTED);
    UptpServer other;
    ASSERT_EQ(other.StartUp(window_), 0u);
    ASSERT_EQ(other.ChangePort(0), 0u);
    EXPECT_EQ(server_.ChangePort(other.GetPort()), 1u);  // taken: it stays where it is
    EXPECT_EQ(server_.GetPort(), old);

    EXPECT_EQ(server_.ChangePort(0), 0u);
    EXPECT_NE(server_.GetPort(), old);
    client->say(kAsk);
    wait_for(WM_ZNUPGREMOTE_VERSION);
    EXPECT_EQ(client->hear(80).size(), 80u);
    client.reset();
    while (Client(old).connected()) usleep(1000);
    EXPECT_TRUE(Client(server_.GetPort()).connected());
}

TEST_F(Agent, LeavesAClientThatSaysNothing) {
    UptpServer server(std::chrono::milliseconds(50));
    ASSERT_EQ(server.StartUp(window_), 0u);
    ASSERT_EQ(server.ChangePort(0), 0u);
    EXPECT_EQ(Client(server.GetPort()).hear(1), Bytes());
}

}  // namespace
}  // namespace zn
