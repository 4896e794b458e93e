// The page that describes the recorder, with its service diary, and the copying of settings to a
// folder.
#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "config/records/network.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "programs/setup/system/im_export_panel.h"
#include "programs/setup/system/sys_inf_panel.h"
#include "tests/setup/attendant.h"
#include "tests/setup/page_aid.h"

namespace zn {
namespace {

std::u16string worker;

class Page : public SysInfPanel {
    std::u16string logged_in() const override { return worker; }
};

TEST(InformationPage, TellsMemoryRoundedUp) {
    PageHost host(u"IDP_SYS_INF");  // loads the skin, which holds the text for 4 GB
    const std::pair<uint32_t, const char16_t*> cases[] = {{1000, u"1000 bytes"},
                                                          {1001, u"1 KB"},
                                                          {512u << 20, u"512 MB"},
                                                          {1610612736, u"2 GB"},
                                                          {UINT32_MAX, u"4 GB or more"}};
    for (const auto& [bytes, text] : cases) EXPECT_EQ(memory_text(bytes), text);
}

TEST(InformationPage, KeepsADiaryInWhichEachChangesHisOwnNotes) {
    ServiceDiary diary;
    diary.Add({.date = 1, .name = u"Maria", .desc = u"Cleaned \"the\" lens"});
    ASSERT_TRUE(diary.Save());
    worker = u"Jonas";
    PageHost host(u"IDP_SYS_INF", []() -> Panel* { return new Page; });
    host.give_the_rest();
    {
        const Attendant typist(host.user, "IDP_ADD_AS", [&] {
            host.user.click("IDC_AS_DESC");
            host.user.type("New drive");
            keep_picture(host, "note.png");
            host.user.click("IDP_ADD_AS/IDC_OK");
        });
        host.user.click("IDC_AS_DIARY_INFO_BUTTON");
    }
    keep_picture(host, "information.png");
    EXPECT_TRUE(host.user.enabled("IDC_AS_DIARY_INFO_DEL")) << "the new one is his, and chosen";
    host.user.click("IDC_AS_DIARY_INFO_LIST", platform::POINT{60, 36});
    EXPECT_FALSE(host.user.enabled("IDC_AS_DIARY_INFO_DEL"));
    EXPECT_FALSE(host.user.enabled("IDC_AS_DIARY_INFO_EDIT"));

    EXPECT_TRUE(diary.Load() && diary.Load());
    ASSERT_EQ(diary.GetItems().size(), 2u);
    EXPECT_EQ(diary.GetItems()[0].desc, u"Cleaned \"the\" lens");
    EXPECT_EQ(diary.GetItems()[1].name, u"Jonas");
    EXPECT_EQ(host.leave(), 1);
}

TEST(SettingsCopy, NamesWhatIsMissingOrDamagedAndLoadsTheRest) {
    PageHost host(u"IDP_SYS_INF");
    const std::u16string folder = u"C:\\copied";
    SettingsParts parts;
    for (const SettingsPart& part : settings_parts()) parts.push_back(&part);
    EXPECT_TRUE(save_settings(folder, parts).empty());

    SetupManager files;
    files.SetRepositoryInstanceName(folder.c_str());
    fs_del_file(files.GetFileName(kSetupMic));
    fs_replace_file(files.GetFileName(kSetupMotion), "no settings", 11);
    cfgSET_NETINFO elsewhere{.szSysName = u"Shop", .uIP = 0x0A000001};
    files.Save(&elsewhere, kSetupNetwork);
    cfgSET_SYSTEM strict{.bUseDBAutoDel = 1, .uRetentionType = 2, .uRetentionTime = 3};
    files.Save(&strict, kSetupSystem);
    cfgSET_LOG away{.szPath = u"Q:\\Log"};
    files.Save(&away, kSetupLog);
    host.on_load_sync = [](int type, void* record) {
        if (type == kSetupLog) *static_cast<cfgSET_LOG*>(record) = {.szPath = u"C:\\Log"};
        if (type == kSetupNetwork) *static_cast<cfgSET_NETINFO*>(record) = {.uIP = 0x0A000002};
        return 1;
    };
    AfterLoading after;
    const SettingsParts failed = load_settings(folder, parts, after);
    ASSERT_EQ(failed.size(), 2u);
    EXPECT_EQ(failed[0]->right, PMS_SET_AUD);
    EXPECT_EQ(failed[1]->right, PMS_SET_MOTION);
    EXPECT_EQ(host.saves.back(), -kSetupNetwork);
    EXPECT_EQ(host.saved<cfgSET_NETINFO>().szSysName, u"Shop");
    EXPECT_EQ(host.saved<cfgSET_NETINFO>().uIP, 0x0A000002u) << "this PC keeps its address";
    EXPECT_EQ(host.saved<cfgSET_LOG>().szPath, u"C:\\Log") << "there is no Q: here";

    EXPECT_EQ(host.saved<cfgSET_SYSTEM>().bUseDBAutoDel, 0) << "before the user was asked";
    EXPECT_EQ(after.retention.value().uRetentionTime, 3);

    platform::replace_file(platform::root_folder() + "/options", "network on\n");
    host.saves.clear();
    EXPECT_EQ(load_settings(folder, parts, after).size(), 2u);
    EXPECT_EQ(std::ranges::count(host.saves, -kSetupNetwork), 0) << "the PC would move meanwhile";
    EXPECT_EQ(after.network.value().uIP, 0x0A000001u);
    platform::replace_file(platform::root_folder() + "/options", "network off\n");
}

TEST(SettingsCopy, TheTreeChecksWhatLiesBelowAndWhatIsThereIsReplacedWhenItsUserAgrees) {
    PageHost host(u"IDP_SYS_INF", {.denied = {PMS_SET_AUD}});
    fs_mak_dir(u"C:\\shops");
    const zntest::Meanwhile meanwhile([&] {
        host.user.click("IDC_CONFIG_TREE", platform::POINT{56, 24 + 12});  // devices
        const std::string tree = host.user.describe("IDC_CONFIG_TREE");
        EXPECT_NE(tree.find("[x] Cameras"), std::string::npos) << tree;
        EXPECT_EQ(tree.find("Sound"), std::string::npos);
        EXPECT_NE(tree.find("[ ] Setup"), std::string::npos);
        keep_picture(host, "copy.png");

        host.user.click("IDC_CONFIG_BROWSE_EDIT");
        host.user.type("C:\\shops");
        const BoxReader box(host);
        host.user.click("IDC_CONFIG_EXPORT_BTN");
        EXPECT_THAT(box.told(), testing::Not(testing::HasSubstr("another recorder")));
        host.user.click("IDC_CONFIG_EXPORT_BTN");
        EXPECT_THAT(box.told(), testing::HasSubstr("another recorder"));
        host.user.click("IDC_CLOSE");
    });
    ImExportPanel::Run();
}

}  // namespace
}  // namespace zn
