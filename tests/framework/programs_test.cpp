// Programs that start, raise and end each other.
#include "app/common/programs/programs.h"

#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include "app/common/keyboard/key_layout.h"
#include "platform/files/root.h"
#include "platform/geometry.h"
#include "platform/text/format.h"
#include "platform/windows/message.h"
#include "tests/framework/consoles.h"
#include "tests/recorder/real_recorder.h"

namespace zntest {
namespace {

using namespace zn;
using Programs = Consoles;

void write_script(const std::string& path, const std::string& commands) {
    unlink(path.c_str());
    write_file(path, "#!/bin/sh\n" + commands + "\n");
    chmod(path.c_str(), 0700);
}

TEST_F(Programs, ASecondStartRaisesTheFirstAndEnds) {
    Console first(kAppWatch);
    ASSERT_TRUE(hear("watch: started"));
    EXPECT_TRUE(platform::find_window(u"ZNGUI_Frame_0c082001", nullptr));
    first.order(kHide);
    first.wait_gone("main");

    EXPECT_EQ(Console(kAppWatch).wait_for_end(), 0);
    EXPECT_TRUE(hear("watch: shown"));
    first.wait_for("main");
    EXPECT_EQ(times_told("watch: started"), 1);
}

TEST_F(Programs, OfSeveralThatStartAtOnceOneStaysAndAKilledOneIsNoHindrance) {
    {
        Console a(kAppWatch), b(kAppWatch), c(kAppWatch);
        ASSERT_TRUE(hear("watch: started"));
        EXPECT_TRUE(eventually([&] {
            return !read_file(platform::format("/proc/%d/cmdline", a.pid())).empty() +
                       !read_file(platform::format("/proc/%d/cmdline", b.pid())).empty() +
                       !read_file(platform::format("/proc/%d/cmdline", c.pid())).empty() ==
                   1;
        }));
        EXPECT_EQ(times_told("watch: started"), 1);
    }
    EXPECT_FALSE(IsExecZnApp(GetZnAppId(kAppWatch), 0));
    const Console next(kAppWatch);
    EXPECT_TRUE(hear("watch: started"));
}

TEST_F(Programs, TheOldConsoleStopsBeforeTheNewOneStartsAndSetupFindsItsWayBack) {
    Console watch(kAppWatch);
    ASSERT_TRUE(hear("watch: started"));
    Console playback(kAppPlayback);
    ASSERT_TRUE(hear("watch: inactive"));
    ASSERT_TRUE(hear("playback: active"));
    ASSERT_TRUE(hear("playback: started"));
    Console setup(kAppSetup);
    ASSERT_TRUE(hear("playback: inactive"));
    ASSERT_TRUE(hear("setup: active"));
    setup.order(kShowOrStart, kAppWatch);
    ASSERT_TRUE(hear("setup: inactive"));
    ASSERT_TRUE(hear("watch: active"));
    ASSERT_TRUE(hear("watch: shown"));

    for (const auto& [console, name] : {std::pair(&playback, "playback"), {&watch, "watch"}}) {
        console->order(kShowOrStart, kAppSetup);
        ASSERT_TRUE(hear("setup: active"));
        ASSERT_TRUE(hear("setup: shown"));
        setup.order(kGoBack);
        ASSERT_TRUE(hear("setup: inactive"));
        ASSERT_TRUE(hear(name + std::string(": active")));
    }
}

TEST_F(Programs, ACommandLineIsOneArgument) {
    const uint32_t health = GetZnAppId(kAppHealth) + (kProjectCms - kProjectStandard) * 0x1000;
    EXPECT_FALSE(ExecZnApp(health, nullptr));
    write_script(in_program_folder("znccmshth"), "echo \"$#: $1\" >> \"$ZORVANE_ROOT/events\"");
    EXPECT_TRUE(ExecZnApp(health, u"a b; $c"));
    EXPECT_TRUE(hear("1: a b; $c"));
}

TEST_F(Programs, AUsersCloseNeedsConsentButASignalOrAnotherProgramDoesNot) {
    Console watch(kAppWatch);
    watch.close();
    ASSERT_TRUE(hear("watch: asked"));
    watch.order(kAllowExit);
    watch.order(kHide);
    watch.wait_gone("main");
    platform::post_message(GetZnAppFrameWnd(GetZnAppId(kAppWatch)), platform::WM_CLOSE, 0, 0);
    EXPECT_EQ(watch.wait_for_end(), 0);

    Console playback(kAppPlayback), setup(kAppSetup);
    playback.wait_for("main");
    setup.wait_for("main");
    EXPECT_TRUE(ExitZnApp(GetZnAppId(kAppSetup), 60'000));
    EXPECT_EQ(setup.wait_for_end(), 0);
    EXPECT_EQ(times_told("playback: released"), 0);
    playback.terminate();
    EXPECT_EQ(playback.wait_for_end(), 0);
    EXPECT_EQ(times_told("playback: released") + times_told("setup: released"), 2);
    EXPECT_EQ(times_told("playback: asked") + times_told("setup: asked"), 0);
}

TEST_F(Programs, ThePcGoesDownOnlyWhenAllowedAndAConsoleThatHangsIsEndedByForce) {
    const TempFolder tools;
    write_script(tools.path() + "/systemctl",
                 "for last; do :; done; echo $last >> \"$ZORVANE_ROOT/events\"");
    Console watch(kAppWatch, {"PATH=" + tools.path()}), playback(kAppPlayback);
    watch.wait_for("main");
    playback.order(kHang);
    ASSERT_TRUE(hear("playback: hangs"));
    watch.order(kShutDown);
    ASSERT_TRUE(hear("watch: stays on"));
    EXPECT_TRUE(IsExecZnApp(GetZnAppId(kAppPlayback), 1));

    write_file(platform::root_folder() + "/options", "power on\n");
    watch.order(kShutDown);
    EXPECT_TRUE(hear("poweroff") && hear("watch: down"));
    write_file(platform::root_folder() + "/options", "# nothing\n");
    EXPECT_EQ(playback.wait_for_end(), -SIGKILL);
}

TEST_F(Programs, TheKeyboardOnTheScreenTypesWhereTheFocusIs) {
    const std::string keyboard = "class:OSKMainClass";
    Console setup(kAppSetup);
    setup.click("IDC_FIELD");
    setup.order(kKeyboard);
    const auto strike = [&](ScreenKey::Kind kind, std::u16string_view codes = {u"", 1}) {
        for (const char16_t code : codes) {
            const auto key = std::ranges::find_if(screen_keys(), [&](const ScreenKey& key) {
                return key.kind == kind && key.plain == code;
            });
            setup.click(keyboard, platform::CRect(key->rect).CenterPoint());
        }
    };
    strike(ScreenKey::kShift);
    strike(ScreenKey::kCharacter, u"door x");
    strike(ScreenKey::kControl, u"\b");
    strike(ScreenKey::kCapsLock);
    strike(ScreenKey::kCharacter, u"a1");
    setup.wait_text("IDC_FIELD", "Door A1");
    EXPECT_TRUE(setup.focused("IDC_FIELD"));
    strike(ScreenKey::kClose);
    setup.wait_gone(keyboard);
}

}  // namespace
}  // namespace zntest
