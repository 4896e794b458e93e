// Windows and messages between programs, with real ones that are stopped and killed.
#include <gmock/gmock.h>

#include <fstream>
#include <thread>

#include "platform/testing/test_aid.h"
#include "platform/windows/clock.h"
#include "platform/windows/test_window.h"

namespace platform {
namespace {

using testing::ElementsAre;

// Another program with a window that tells the test of each message from WM_USER on, and answers
// with wParam * 2. WM_USER + 1 ends the program; WM_USER + 2 makes it send a message to the window
// in wParam, whose answer it returns.
const zntest::Part talker("talker", [](zntest::Channel& parent) {
    TestWindow window(
        [&](uint32_t message, Param wParam, Param lParam) -> Param {
            if (message < WM_USER) return 0;
            parent.say(std::to_string(message) + " " + std::to_string(wParam) + " " +
                       std::to_string(lParam));
            if (message == WM_USER + 1) post_quit_message(0);
            if (message == WM_USER + 2) {
                return send_message(reinterpret_cast<HWND>(wParam), WM_USER, 21, 0);
            }
            return wParam * 2;
        },
        nullptr, 0, u"talker");
    parent.say("ready");
    run_loop();
    return 0;
});

class Talker : public zntest::Process {
 public:
    explicit Talker(const std::string& root = "") : Process("talker", {}, root) {
        EXPECT_EQ(hear(), "ready");
    }
};

TEST(OtherPrograms, AreFoundAndAnswer) {
    TestWindow own;
    Talker other;
    const HWND window = find_window(nullptr, u"talker");
    ASSERT_NE(window, nullptr);
    EXPECT_EQ(find_window(u"test", u"talker"), window);
    EXPECT_EQ(find_window(u"other class", u"talker"), nullptr);
    EXPECT_EQ(window_thread(window), static_cast<uint32_t>(other.pid()));

    // The other program gets only the low 32 bits of each parameter, and without a sign. Of its
    // answer, the low 32 bits come back as a number with a sign.
    EXPECT_EQ(send_message(window, WM_USER, -1, int64_t{5} << 32 | 7), -2);
    EXPECT_EQ(other.hear(), "1024 4294967295 7");

    // What would carry an address is refused.
    EXPECT_FALSE(post_message(window, WM_SETTEXT, 0, 1));
    EXPECT_FALSE(post_message(window, WM_USER, 1, 0, [](Param, Param) {}));

    EXPECT_TRUE(post_message(window, WM_USER + 1, 1, 2));
    EXPECT_EQ(other.hear(), "1025 1 2");
    EXPECT_EQ(other.wait(), 0);
    EXPECT_FALSE(is_window(window));
    EXPECT_FALSE(post_message(window, WM_USER, 0, 0));
    EXPECT_EQ(send_message(window, WM_USER, 0, 0), 0);
}

TEST(OtherPrograms, CanSendToEachOtherAtTheSameTime) {
    // Each side has to answer the other while it waits for an answer itself.
    TestWindow own([](uint32_t, Param wParam, Param) { return wParam * 2; });
    const Param self = reinterpret_cast<Param>(own.window);
    Talker other;
    const HWND window = find_window(nullptr, u"talker");
    for (int i = 0; i < 100; ++i) {
        ASSERT_TRUE(post_message(window, WM_USER + 2, self, 0));
        ASSERT_EQ(send_message(window, WM_USER + 2, self, 0), 42);
    }
}

TEST(OtherPrograms, OnAnotherPcSeeNothing) {
    const zntest::TempFolder root;
    TestWindow own;
    Talker far(root.path()), near;
    const HWND window = find_window(nullptr, u"talker");
    EXPECT_EQ(window_thread(window), static_cast<uint32_t>(near.pid()));
    send_message(HWND_BROADCAST, WM_USER, 0, 0);
    EXPECT_EQ(near.hear(), "1024 0 0");
    near.kill();
    EXPECT_EQ(find_window(nullptr, u"talker"), nullptr);
    far.kill();
    EXPECT_EQ(far.hear(), "");
}

TEST(OtherPrograms, ABroadcastDoesNotHangAtAStoppedOne) {
    TestClock clock;
    std::vector<Param> heard;
    TestWindow own([&](uint32_t message, Param wParam, Param) -> Param {
        if (message == WM_USER) heard.push_back(wParam);
        return 0;
    });
    Talker stopped, running;
    stopped.stop();

    std::thread later([&] {
        EXPECT_EQ(running.hear(), "1024 4294967295 0");
        clock.advance(4999);
        clock.advance(1);
    });
    const int64_t before = message_clock();
    send_message(HWND_BROADCAST, WM_USER, -1, 0);
    EXPECT_EQ(message_clock() - before, 5000);
    later.join();
    EXPECT_THAT(heard, ElementsAre(Param{0xFFFFFFFF}));

    post_message(HWND_BROADCAST, WM_USER, 2, 0);
    EXPECT_EQ(running.hear(), "1024 2 0");
    stopped.resume();
    EXPECT_EQ(stopped.hear(), "1024 4294967295 0");
    EXPECT_EQ(stopped.hear(), "1024 2 0");
}

TEST(OtherPrograms, ADeadOneIsNotWaitedFor) {
    const TestClock clock;  // stands still, so no time limit ends the wait
    TestWindow own;
    Talker other;
    const HWND window = find_window(nullptr, u"talker");
    other.stop();
    std::thread later([&] { other.kill(); });
    EXPECT_EQ(send_message(window, WM_USER, 1, 0), 0);
    later.join();
}

const zntest::Part hermit("hermit", [](zntest::Channel& parent) {
    TestWindow window([](uint32_t, Param wParam, Param) { return wParam * 2; });
    parent.say(std::to_string(send_message(window.window, WM_USER, 21, 0)));
    return 0;
});

TEST(OtherPrograms, AreNotNeededForMessagesInsideOne) {
    // A file stands where the folder of programs should be, so the program can't meet others.
    const zntest::TempFolder root;
    std::ofstream(root.path() + "/windows") << "a file";
    zntest::Process alone("hermit", {}, root.path());
    EXPECT_EQ(alone.hear(), "42");
    EXPECT_EQ(alone.wait(), 0);
}

const zntest::Part registrar("registrar", [](zntest::Channel& parent) {
    parent.say("ready");
    parent.hear();
    std::string numbers;
    for (const char16_t* name : {u"ZN_CONNECT_MSG", u"ZN_DISCONNECT_MSG"}) {
        numbers += std::to_string(register_message(name)) + " ";
    }
    parent.say(numbers);
    return 0;
});

TEST(OtherPrograms, RegisterTheSameNumbers) {
    std::vector<std::unique_ptr<zntest::Process>> programs;
    for (int i = 0; i < 4; ++i) programs.push_back(std::make_unique<zntest::Process>("registrar"));
    for (const auto& program : programs) program->hear();
    for (const auto& program : programs) program->say("go");
    for (const auto& program : programs) {
        EXPECT_EQ(program->hear(), "49152 49153 ");
        EXPECT_EQ(program->wait(), 0);
    }
    EXPECT_EQ(register_message(u"ZN_DISCONNECT_MSG"), 0xC001u);
    EXPECT_EQ(register_message(u""), 0u);
}

}  // namespace
}  // namespace platform
