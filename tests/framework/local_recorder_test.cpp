// Consoles beside the real recorder, on one PC.
#include <arpa/inet.h>
#include <signal.h>
#include <unistd.h>

#include <filesystem>

#include "platform/files/root.h"
#include "services/identity/server_info.h"
#include "tests/framework/consoles.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;
using testing::HasSubstr;
using testing::Not;

class LocalRecorder : public Consoles {
 protected:
    // Publishes the recorder's port before it starts. Otherwise the consoles would call the usual
    // port, which may be another program's.
    LocalRecorder() { SetServerLoginInfo(u"", u"", recorder.port()); }

    ServedRecorder recorder;
};

TEST_F(LocalRecorder, AConsoleWaitsForItAndComesBackAfterItWasKilled) {
    Console watch(kAppWatch);
    watch.order(kConnect);
    ASSERT_TRUE(hear("watch: connecting"));
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_TRUE(hear("watch: logged in as guest") && hear("watch: picture"));
    watch.order(kLogIn);
    ASSERT_TRUE(hear("watch: owner may stop"));

    recorder.Kill();
    ASSERT_TRUE(hear("watch: removed"));
    // The shared memory with the published login may be gone with the recorder. Clears the login,
    // so that the test always has this case.
    SetServerLoginUser(u"", u"");
    Console playback(kAppPlayback);
    playback.order(kConnect);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    ASSERT_TRUE(hear("watch: logged in as owner") && hear("watch: picture"));
    // If the watch console logs in first, the playback console logs in as the owner at once.
    // Otherwise it logs in as the guest, and becomes the owner when the watch console logs in.
    ASSERT_TRUE(eventually([] {
        return times_told("playback: logged in as owner") + times_told("playback: owner may stop");
    }));
    watch.order(kLogOut);
    ASSERT_TRUE(hear("playback: guest may not stop"));
    watch.order(kLogIn);
    ASSERT_TRUE(hear("playback: owner may stop"));
    watch.terminate();
    EXPECT_EQ(watch.wait_for_end(), 0);
    EXPECT_EQ(times_told("watch: removed"), 2);
}

TEST_F(LocalRecorder, TheGuestFollowsARefusedUserWhileTheBoxIsOpenAndTheProgramCanEndThere) {
    SetServerLoginUser(u"nobody", u"x");
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Console watch(kAppWatch);
    watch.order(kConnect);
    watch.wait_text("IDC_MSGBOX_TEXT", "does not know this user");
    ASSERT_TRUE(hear("watch: logged in as guest") && hear("watch: picture"));
    char16_t published[kLoginTextSize];
    ASSERT_TRUE(GetServerLoginUser(published, nullptr));
    EXPECT_NE(std::u16string(published), u"nobody");
    watch.terminate();
    EXPECT_EQ(watch.wait_for_end(), 0);
}

// Keeps the sanitizers from handling the crash in place of our crash handler.
const Driver::Words kPlainCrash = {"ASAN_OPTIONS=handle_segv=0", "SECRET=open sesame"};

std::vector<std::string> reports() {
    std::vector<std::string> paths;
    for (const auto& entry : std::filesystem::directory_iterator(in_program_folder(""))) {
        if (entry.path().filename().string().starts_with("errorlog-"))
            paths.push_back(entry.path());
    }
    return paths;
}

class Crash : public LocalRecorder {
 protected:
    ~Crash() override {
        for (const std::string& report : reports()) unlink(report.c_str());
        write_file(platform::root_folder() + "/options", "# nothing\n");
    }
};

TEST_F(Crash, LeavesAStackWithNamesAndNoPasswordAndIsToldOnce) {
    SetServerLoginUser(kOwner.c_str(), kPassword.c_str());
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Console watch(kAppWatch, kPlainCrash);
    watch.order(kConnect);
    ASSERT_TRUE(hear("watch: logged in as owner"));
    watch.order(kWriteToNull);
    ASSERT_EQ(watch.wait_for_end(), -SIGSEGV);

    ASSERT_EQ(reports().size(), 1u);
    const std::string path = reports()[0], report = read_file(path);
    EXPECT_THAT(path, testing::ContainsRegex(R"(errorlog-[01].-[0-3].-2...\(..\...\...\)\.log$)"));
    for (const char* part : {"Program: znconsole\nVersion: 1.", "Signal: SIGSEGV\nAddress: 0x0\n",
                             "write_to_null", "CWinApp4Main", "libznappcon.so"}) {
        EXPECT_THAT(report, HasSubstr(part));
    }
    EXPECT_THAT(report, Not(testing::AnyOf(HasSubstr("let me in"), HasSubstr("sesame"),
                                           testing::Contains('\0'))));
    EXPECT_EQ(std::filesystem::status(path).permissions(), std::filesystem::perms(0600));

    for (const bool first : {true, false}) {
        Console next(kAppWatch);
        if (first) next.wait_text("IDC_MSGBOX_TEXT", path);
        next.order(kConnect);
        ASSERT_TRUE(hear("watch: logged in as owner"));
        EXPECT_EQ(next.visible("IDP_MSGBOX"), first);
    }
}

TEST_F(Crash, OnlyTheNewestReportsOfEachProgramAreKept) {
    for (int i = 10; i < 35; ++i) {
        const std::string path = in_program_folder("errorlog-" + std::to_string(i) + ".log");
        write_file(path, i == 10 ? "Program: another\n" : "Program: znconsole\n");
        const auto age = std::chrono::hours(100 - i);
        std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() - age);
    }
    Console watch(kAppWatch);
    EXPECT_TRUE(eventually([] { return reports().size() == 21; }));
    for (const int i : {10, 15, 34})
        EXPECT_THAT(reports(), testing::Contains(testing::EndsWith(std::to_string(i) + ".log")));
}

TEST_F(Crash, OfAThreadWithoutStackIsSentOnceToTheHostOfTheOptions) {
    Console watch(kAppWatch, kPlainCrash);
    watch.order(kOverflowStack);
    ASSERT_EQ(watch.wait_for_end(), -SIGSEGV);
    ASSERT_EQ(reports().size(), 1u);
    EXPECT_THAT(read_file(reports()[0]), HasSubstr("overflow_stack"));

    // The port is fixed, so the address is this test's own.
    const sockaddr_in host{AF_INET, htons(10666), {htonl(0x7F800000 + getpid())}, {}};
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    ASSERT_EQ(bind(listener, reinterpret_cast<const sockaddr*>(&host), sizeof host), 0);
    ASSERT_EQ(listen(listener, 4), 0);
    write_file(platform::root_folder() + "/options",
               std::string("crash-reports ") + inet_ntoa(host.sin_addr) + "\n");
    for (const bool first : {true, false}) {
        Console next(kAppWatch);
        int line = -1;
        if (first) {
            ASSERT_TRUE(
                eventually([&] { return (line = accept(listener, nullptr, nullptr)) >= 0; }));
            std::string text(1 << 20, 0);
            text.resize(recv(line, text.data(), text.size(), MSG_WAITALL));
            EXPECT_EQ(text, read_file(reports()[0]));
            close(line);
        }
        next.order(kConnect);
        ASSERT_TRUE(hear("watch: connecting"));
        next.terminate();
        EXPECT_EQ(next.wait_for_end(), 0);
        EXPECT_LT(accept(listener, nullptr, nullptr), 0);
    }
    close(listener);
}

}  // namespace
}  // namespace zntest
