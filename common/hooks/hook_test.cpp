#include "common/hooks/hook.h"

#include <gmock/gmock.h>

#include "platform/windows/test_window.h"

namespace zn {
namespace {

using testing::ElementsAre;

class Watcher : public ZnHook {
 public:
    explicit Watcher(HookMode mode) { SetHookMode(mode); }

    std::vector<Param> seen;
    bool claims = false;
    bool passes_on = true;

 protected:
    int IsHook(int, Param wParam, Param, int& result) override {
        seen.push_back(wParam);
        result = 5;
        return claims;
    }
    int onHook(int result) override {
        EXPECT_EQ(result, 5);
        return passes_on;
    }
};

// Presses the keys, and returns those that reach the window.
std::vector<Param> press(std::initializer_list<Param> keys) {
    std::vector<Param> arrived;
    platform::TestWindow window([&](uint32_t message, Param wParam, Param) {
        if (message == platform::WM_KEYFIRST) arrived.push_back(wParam);
        return 0;
    });
    for (const Param key : keys) {
        platform::post_input({window.window, platform::WM_KEYDOWN, key, 0, nullptr});
    }
    for (platform::MSG message; platform::take_message(message);) dispatch_message(message);
    return arrived;
}

TEST(ZnHook, SharesOneHookAndHoldsKeysBack) {
    Watcher watchers[] = {Watcher(ZnHook::kKeyboard), Watcher(ZnHook::kKeyboard)};
    Watcher &first = watchers[0], &second = watchers[1];
    EXPECT_EQ(first.StartHook(), 1);
    EXPECT_EQ(first.StartHook(), 1);
    EXPECT_EQ(second.StartHook(), 1);
    second.SetHookMode(ZnHook::kCbt);
    EXPECT_EQ(second.GetHookMode(), ZnHook::kKeyboard);

    EXPECT_THAT(press({1}), ElementsAre(1));
    first.claims = true;
    EXPECT_THAT(press({2}), ElementsAre());
    first.passes_on = false;
    EXPECT_THAT(press({3}), ElementsAre());
    EXPECT_THAT(first.seen, ElementsAre(1, 2, 3));
    EXPECT_THAT(second.seen, ElementsAre(1, 2));

    EXPECT_EQ(first.StopHook(), 1);
    EXPECT_THAT(press({4}), ElementsAre(4));
    EXPECT_THAT(second.seen, ElementsAre(1, 2, 4));
    second.StopHook();
    EXPECT_THAT(press({5}), ElementsAre(5));
    EXPECT_EQ(second.seen.size(), 3u);
}

TEST(ZnHook, SeesMessagesAndWindows) {
    Watcher windows(ZnHook::kCbt);
    EXPECT_EQ(windows.StartHook(), 1);
    const platform::HWND window = platform::TestWindow().window;
    const Param number = reinterpret_cast<Param>(window);
    EXPECT_THAT(windows.seen, ElementsAre(number, number));
    windows.claims = true;
    EXPECT_EQ(platform::TestWindow().window, nullptr);

    Watcher none(ZnHook::kNoHook);
    EXPECT_EQ(none.StartHook(), 0);
    EXPECT_EQ(Watcher(windows).IsStarted(), 0);
}

// Keeps the input that the thread takes, and plays it later.
class Recorder : public ZnHook {
 public:
    std::vector<platform::MSG> tape;
    size_t played = 0;

 protected:
    int IsHook(int code, Param, Param lParam, int&) override {
        auto* const input = reinterpret_cast<platform::MSG*>(lParam);
        if (GetHookMode() == kJournalRecord) tape.push_back(*input);
        if (code == platform::HC_GETNEXT && played < tape.size()) *input = tape[played];
        if (code == platform::HC_SKIP) ++played;
        return 0;
    }
};

TEST(ZnHook, PlaysRecordedInputInPlaceOfTheUsers) {
    Recorder hook;
    hook.SetHookMode(ZnHook::kJournalRecord);
    ASSERT_EQ(hook.StartHook(), 1);
    std::vector<Param> arrived;
    platform::TestWindow window([&](uint32_t message, Param wParam, Param) {
        if (message == platform::WM_KEYDOWN) arrived.push_back(wParam);
        return 0;
    });
    const auto press_and_run = [&](std::initializer_list<Param> keys) {
        for (const Param key : keys)
            platform::post_input({window.window, platform::WM_KEYDOWN, key, 0, nullptr});
        for (platform::MSG message; platform::take_message(message);) dispatch_message(message);
    };
    press_and_run({1, 2});
    hook.StopHook();
    hook.SetHookMode(ZnHook::kJournalPlayback);
    ASSERT_EQ(hook.StartHook(), 1);
    press_and_run({3});
    EXPECT_THAT(arrived, ElementsAre(1, 2, 1, 2));
    hook.StopHook();
    press_and_run({4});
    EXPECT_THAT(arrived, ElementsAre(1, 2, 1, 2, 4));
}

TEST(ZnHook, SeesOtherHooksAndTopLevelWindows) {
    Watcher debug(ZnHook::kDebug), shell(ZnHook::kShell);
    ASSERT_EQ(debug.StartHook() + shell.StartHook(), 2);
    const platform::HWND window = platform::TestWindow().window;
    const Param number = reinterpret_cast<Param>(window);
    EXPECT_THAT(shell.seen, ElementsAre(number, number));
    EXPECT_THAT(debug.seen, ElementsAre(platform::WH_SHELL, platform::WH_SHELL));
    debug.claims = true;  // keeps the event from the shell hook
    platform::TestWindow();
    EXPECT_EQ(shell.seen.size(), 2u);
}

}  // namespace
}  // namespace zn
