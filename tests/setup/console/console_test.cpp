// The setup console as its user has it: from page to page, to the recorder and back.
#include <gmock/gmock.h>
#include <signal.h>

#include <filesystem>

#include "app/common/programs/messages.h"
#include "common/accounts/account.h"
#include "config/records/devices.h"
#include "config/records/network.h"
#include "config/records/schedules.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "programs/setup/frame/pages.h"
#include "services/identity/app_id.h"
#include "services/identity/server_info.h"
#include "tests/devices/wire.h"
#include "tests/watch/watch_console.h"
#include "upgrade/agent/port_file.h"

namespace zntest {
namespace {

using namespace zn;
using testing::HasSubstr;

constexpr int kMainTab = 124, kSubTab = 148;
constexpr char kAccount[] = "IDC_SET_DDNS_ID", kBox[] = "IDP_MSGBOX";
constexpr char kYes[] = "IDC_MSGBOX_1", kNo[] = "IDC_MSGBOX_2";

class SetupConsole : public testing::Test {
 protected:
    void SetUp() override {
        recorder.Change<cfgSET_KEYPAD>([](auto& keypads) {
            keypads.uDvrId = keypads.items[0].nAddress = keypads.items[0].bUse = 1;
            keypads.items[0].uPort = 4;
        });
        ASSERT_TRUE(recorder.Start()) << recorder.output();
        SetServerLoginUser(u"admin", u"");
        open();
    }
    void open() {
        console.emplace("zncsset", Driver::Words{}, Driver::Words{"ZORVANE_SCREENS=1280x720"});
    }

    void choose_main(int main) {
        constexpr int kMains[] = {1, 3, 4, 5, 6, 7, 8};
        const int tab = std::ranges::find(kMains, main) - kMains;
        console->click("IDC_MAINCTG", POINT{kMainTab * tab + kMainTab / 2, 16});
    }
    void go_to(const PageRow& page) {
        choose_main(page.main);
        if (page.tab) console->click("IDC_SUBCTG", POINT{kSubTab * page.sub + kSubTab / 2, 20});
    }
    void go_to_ddns() {
        go_to(*page_at(6, 1));
        console->wait_text("IDP_NET_DDNS", "loaded");
    }
    void type_account(const std::string& text) {
        console->click(kAccount);
        console->key("Ctrl+A");
        console->type(text);
    }
    // The test's cameras show a bright room. What stands in place of missing video is dark.
    bool shows_video() { return (console->pixel("IDC_IMAGE_AREA", {100, 100}) & 0xFF) > 0x28; }
    std::u16string saved_account() {
        Peer owner = recorder.LogIn();
        return record_of<cfgSET_DDNS>(owner).szAccountId.c_str();
    }

    ServedRecorder recorder{2};
    const Wire keys{recorder, 4};
    std::optional<Driver> console;
};

TEST_F(SetupConsole, APageThatWasOnlyLookedAtAsksNothing) {
    for (const PageRow& page : pages()) {
        if (!page.main) continue;
        go_to(page);
        const std::string name = platform::to_utf8(page.name);
        console->wait_text(name, "loaded");
        EXPECT_FALSE(console->visible(kBox)) << "before " << name;
        if (const char* const folder = getenv("ZN_PICTURES"))
            console->picture(std::string(folder) + "/" + name + ".png");
    }
    console->click("IDC_SET_OK");
    EXPECT_EQ(console->wait_for_end(), 0);
}

TEST_F(SetupConsole, TheTabGoesBackUntilTheChangeIsAnswered) {
    go_to_ddns();
    type_account("shop");
    choose_main(7);
    console->wait_text(kBox, "Save them?");
    console->key("Escape");
    console->wait_gone(kBox);
    EXPECT_THAT(console->describe("IDC_MAINCTG"), HasSubstr("*Network"));
    EXPECT_EQ(console->text(kAccount), "shop");
    choose_main(7);
    console->click(kYes);
    console->wait_for("IDP_SYS_USR");
    EXPECT_EQ(saved_account(), u"shop");

    go_to_ddns();
    type_account("other");
    choose_main(7);
    console->click(kNo);
    console->wait_for("IDP_SYS_USR");
    go_to_ddns();
    EXPECT_EQ(console->text(kAccount), "shop");
    type_account("other");
    console->click("IDC_SET_CANCEL");
    EXPECT_EQ(console->wait_for_end(), 0);
    EXPECT_EQ(saved_account(), u"shop");
}

TEST_F(SetupConsole, TheNextPageCallsACameraByItsNewName) {
    console->wait_text("IDP_HWR_CAM", "loaded");
    console->click("IDC_CAM_NAME_EDIT");
    console->key("Ctrl+A");
    console->type("Yard");
    go_to(*page_at(1, 1));
    console->click(kYes);
    console->wait_text("IDP_HWR_AUD", "loaded");
    EXPECT_THAT(console->describe("IDC_AUD_LINKINFO_LISTCTRL"), HasSubstr("Yard"));
}

TEST_F(SetupConsole, AnOwnerGivesSomebodyAnAccountAndCopiesHisSettings) {
    const auto keep_picture = [this](const char* name) {
        if (const char* const folder = getenv("ZN_PICTURES"))
            console->picture(folder + std::string("/") + name);
    };
    const auto fill_in = [this](const char* edit, const char* text) {
        console->click(edit);
        console->type(text);
    };
    choose_main(7);
    console->wait_text("IDP_SYS_USR", "loaded");
    console->click("IDC_USER_LIST", POINT{60, 36});  // "admin", who has no password yet
    fill_in("IDC_ACCOUNT_PWD_EDIT", "let me in");
    fill_in("IDC_ACCOUNT_PWD_AGAIN_EDIT", "let me in");
    console->click("IDC_USER_ADD");
    fill_in("IDC_USR_NAME_EDIT", "Maria");
    fill_in("IDC_USR_PWD_EDIT", "let me in");
    fill_in("IDC_USR_PWD_AGAIN_EDIT", "let me in");
    console->click("IDP_ACCOUNT_USR/IDC_OK");
    console->wait_gone("IDP_ACCOUNT_USR");
    console->click("IDC_PMS_WCH_LOGIN");
    console->click("IDC_PMS_SET_LOGIN");
    keep_picture("console-users.png");
    go_to(*page_at(7, 3));
    console->click(kYes);
    console->wait_text("IDP_SYS_INF", "loaded");
    console->wait_text("IDC_MEMORY_SIZE_LABEL", "B");
    keep_picture("console-information.png");
    go_to(*page_at(7, 1));
    console->wait_text("IDP_SYS_SET", "loaded");
    console->click("IDC_IMEXPORT_BTN");
    console->wait_for("IDP_IMEXPORT");
    console->click("IDC_CONFIG_TREE", POINT{32, 12});  // all of it
    console->click("IDC_CONFIG_BROWSE_EDIT");
    console->type("C:\\");
    keep_picture("console-copy.png");
    for (const auto& [button, done] :
         {std::pair("IDC_CONFIG_EXPORT_BTN", "The settings are saved."),
          std::pair("IDC_CONFIG_IMPORT_BTN", "The settings are loaded.")}) {
        console->click(button);
        console->wait_for(kBox);
        EXPECT_THAT(console->describe(kBox), HasSubstr(done));
        console->click(kYes);
        console->wait_gone(kBox);
    }
    console->click("IDC_CLOSE");

    recorder.LogIn(u"admin");
    recorder.LogIn(u"Maria");
    EXPECT_TRUE(recorder.WaitForOutput("User setup is changed by admin"));
    Account accounts;
    ASSERT_TRUE(accounts.Load(platform::suite_path(recorder.root() + "/c/zorvane/setup").c_str()));
    const tagBitmask256& rights = accounts.GetUser(u"Maria")->rights;
    EXPECT_TRUE(Bitmask256(rights).GetBit(PMS_WATCH_LOGIN));
    EXPECT_FALSE(Bitmask256(rights).GetBit(PMS_PLB_LOGIN));
}

TEST_F(SetupConsole, HoursAreSetWithoutAMouse) {
    const auto go_to_control = [&](const std::string& window, const char* key = "Tab") {
        for (int presses = 0; presses < 40 && !console->focused(window); ++presses)
            console->key(key);
        EXPECT_TRUE(console->focused(window)) << window;
    };
    console->wait_text("IDP_HWR_CAM", "loaded");
    go_to_control("IDC_MAINCTG", "Shift+Tab");
    console->key("Right");
    console->wait_text("IDP_CRS", "loaded");
    go_to_control("IDC_SUBCTG");
    console->key("Right");
    console->wait_text("IDP_REC", "loaded");
    go_to_control("IDC_SET_RECYEARSCHD");
    for (const char* key : {"Down", "Home", "Shift+End"}) console->key(key);
    go_to_control("IDC_REC_TYPE_1", "Shift+Tab");
    console->key("Space");
    go_to_control("IDC_SET_OK");
    console->key("Enter");
    console->wait_text(kBox, "Save");
    console->key("Enter");
    EXPECT_EQ(console->wait_for_end(), 0);
    Peer owner = recorder.LogIn();
    const cfgSET_RECSCHD saved = record_of<cfgSET_RECSCHD>(owner);
    const auto has_motion = [&](int camera) {
        return std::ranges::any_of(saved.items, [&](const cfgSET_RECSCHD_ITEM& day) {
            return std::ranges::all_of(day.tables.get(camera).uIdx,
                                       [](uint8_t modes) { return modes & kRecordMotion; });
        });
    };
    EXPECT_TRUE(has_motion(1));
    EXPECT_FALSE(has_motion(0));
}

TEST_F(SetupConsole, AKeypadSavesAndStaysOrLeaves) {
    go_to_ddns();
    type_account("shop");
    keys.Send("1 1 apply\n");
    console->wait_for(kBox);
    keys.Send("1 1 cancel\n1 1 enter\n");  // "cancel" does nothing while the page asks
    console->wait_gone(kBox);
    EXPECT_EQ(saved_account(), u"shop");
    EXPECT_EQ(console->text(kAccount), "shop");
    keys.Send("1 1 status\n");
    EXPECT_EQ(keys.Receive(15), "status 1 5 0 16");
    type_account("other");
    keys.Send("1 1 cancel\n");
    EXPECT_EQ(console->wait_for_end(), 0);
    EXPECT_EQ(saved_account(), u"shop");
}

TEST_F(SetupConsole, EditsOutliveTheirRecorder) {
    go_to_ddns();
    type_account("shop");
    recorder.Kill();
    console->wait_text("main", "no connection");
    console->click("IDC_SET_OK");
    console->click(kYes);
    console->wait_text(kBox, "has not saved");
    console->click(kYes);
    ASSERT_TRUE(recorder.Start());
    console->wait_until("its title", [&] { return console->text("main") == "Setup"; });
    console->wait_text("IDP_NET_DDNS", "loaded");
    EXPECT_EQ(console->text(kAccount), "shop");
    console->click("IDC_SET_OK");
    console->click(kYes);
    EXPECT_EQ(console->wait_for_end(), 0);
    EXPECT_EQ(saved_account(), u"shop");
}

TEST_F(SetupConsole, LoggingOutDisablesThePage) {
    go_to_ddns();
    platform::post_message(platform::HWND_BROADCAST, g_uLoginMsg, GetZnAppId(kAppWatch), -1);
    console->wait_until("a disabled page", [&] { return !console->enabled(kAccount); });
    console->click("IDC_SET_OK");
    EXPECT_EQ(console->wait_for_end(), 0);
}

TEST_F(SetupConsole, TellsWhenTheRecorderCannotSaveOrHangs) {
    const std::string folder = recorder.root() + "/c/zorvane/setup";
    go_to_ddns();
    type_account("shop");
    const auto try_to_save = [&](const std::string& answer) {
        console->click("IDC_SET_OK");
        console->click(kYes);
        console->wait_text(kBox, answer);
        console->click(kYes);
        console->wait_gone(kBox);
        EXPECT_EQ(console->text(kAccount), "shop");
    };
    std::filesystem::rename(folder, folder + ".away");
    recorder.WriteFile("c/zorvane/setup", "no folder");
    try_to_save("has not saved");
    std::filesystem::remove(folder);
    std::filesystem::rename(folder + ".away", folder);

    kill(recorder.pid(), SIGSTOP);
    try_to_save("has not saved");
    kill(recorder.pid(), SIGCONT);
    console->click("IDC_SET_OK");
    console->click(kYes);
    EXPECT_EQ(console->wait_for_end(), 0);
    EXPECT_EQ(saved_account(), u"shop");
    EXPECT_TRUE(recorder.WaitForOutput("DDNS setup is changed by admin"));
}

// The pages compare the codes of the answers, and only the real recorder is sure to send the right
// ones.
TEST_F(SetupConsole, PagesHearWhatTheyHaveAsked) {
    constexpr struct {
        int main, sub;
        const char *field, *button;
    } kPorts[] = {{6, 0, "IDC_NETCON_PORT_EDIT", "IDC_NETCON_PORT_BTN"},
                  {6, 4, "IDC_WEBPORT_EDIT", "IDC_PORTCHECK_BTN"}};
    for (const auto& port : kPorts) {
        const PageRow& page = *page_at(port.main, port.sub);
        go_to(page);
        console->wait_text(platform::to_utf8(page.name), "loaded");
        console->click(port.field);
        console->key("Ctrl+A");
        console->type("80");  // recorders report every port below 1024 as used
        console->click(port.button);
        console->wait_text(kBox, "cannot be used");
        console->key("Enter");
        console->wait_gone(kBox);
    }
    go_to(*page_at(7, 2));
    console->wait_until("the time zone",
                        [&] { return !console->text("IDC_TMZONE_COMBO").empty(); });
}

TEST_F(SetupConsole, ThePortForNewVersionsHoldsAlsoForAnAgentThatDoesNotRunYet) {
    go_to(*page_at(6, 0));
    console->wait_text("IDP_NET_INF", "loaded");
    console->click("IDC_UPAGENT_PORT_EDIT");
    console->key("Ctrl+A");
    console->type("12345");
    console->click("IDC_UPAGENT_PORT_BTN");
    console->wait_for(kBox);
    console->key("Enter");
    console->wait_gone(kBox);
    choose_main(7);
    console->click(kYes);
    console->wait_for("IDP_SYS_USR");
    EXPECT_EQ(read_agent_port(), 12345);
}

TEST_F(SetupConsole, ShowsTheChosenCameraLive) {
    console->wait_until("a picture", [&] { return shows_video(); });
    console->click("IDC_CAM_03");  // switched off
    console->wait_until("no picture", [&] { return !shows_video(); });
    console->click("IDC_CAM_02");
    console->wait_until("a picture", [&] { return shows_video(); });
}

TEST_F(SetupConsole, WhatWasTriedOutOnAPictureEndsWithCancelAndWithACrash) {
    for (const bool crash : {false, true}) {
        console->wait_until("a picture", [&] { return shows_video(); });
        console->click("IDC_PIC_BRIGHTNESS_SLIDER", POINT{8, 14});
        console->wait_until("a dark picture", [&] { return !shows_video(); });
        if (!crash) {
            console->click("IDC_SET_CANCEL");
            EXPECT_EQ(console->wait_for_end(), 0);
        }
        console.reset();
        open();
    }
    console->wait_until("a picture as before", [&] { return shows_video(); });
}

TEST(SetupAndWatch, TheUserComesBackToWhereHeWas) {
    WatchConsole watch;
    watch.start();
    Driver setup("zncsset", {}, {"ZORVANE_SCREENS=1280x720"});
    const auto leave_by = [&](const char* button) {
        setup.wait_text("IDP_HWR_CAM", "loaded");
        setup.click(button);
        setup.wait_gone("IDP_HWR_CAM");
        watch.console().wait_until("the watch console",
                                   [&] { return watch.has_picture(watch.view(0, 4)); });
    };
    leave_by("IDC_SET_OK");  // though the watch console has not opened setup
    for (const char* button : {"IDC_SET_OK", "IDC_SET_CANCEL"}) {
        watch.console().click("IDC_TOOL_SETUP");
        leave_by(button);
    }
    watch.exit();
    setup.close();
    EXPECT_EQ(setup.wait_for_end(), 0);
}

TEST(SetupAndWatch, TheCamerasComeBackWhenSetupIsKilled) {
    WatchConsole watch;
    watch.start();
    {
        const Driver setup("zncsset", {}, {"ZORVANE_SCREENS=1280x720"});
        watch.console().wait_until("setup's turn",
                                   [&] { return watch.console().describe("IDC_DISP").empty(); });
    }
    watch.wait_for_picture(watch.view(0, 4));
}

}  // namespace
}  // namespace zntest
