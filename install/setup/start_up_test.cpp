#include "install/setup/start_up.h"

#include <gmock/gmock.h>
#include <stdlib.h>
#include <unistd.h>

#include "install/common/registry_path.h"
#include "install/packing/set_writer.h"
#include "platform/files/paths.h"
#include "platform/testing/test_aid.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

using testing::HasSubstr;

void remember(const char16_t* value, std::string_view text) {
    const std::u16string data = platform::to_utf16(text) + u'\0';
    const auto key = ParseRegistryPath(std::string(kUninstallKey) + "\\Shop");
    platform::write_registry(
        key->root, key->key, value,
        {platform::RegistryType::kText,
         {reinterpret_cast<const char*>(data.data()), data.size() * sizeof data[0]}});
}

TEST(StartUp, SwitchesStandInAnyOrderAndCase) {
    EXPECT_EQ(GetFlags(" /A /L /S"), 25u);
    EXPECT_EQ(GetFlags("/l/p"), kLogged | kProbe);
    EXPECT_EQ(GetFlags(""), 0u);
}

TEST(StartUp, AnUpdateTakesOnlyTheVersionsThatItIsFor) {
    const zntest::TempFolder folder;
    const std::string set = platform::to_utf8(platform::suite_path(folder.path()));
    ScriptPart script;
    script.header.install_kind = kUpdate;
    put_text(script.header.uninstall_key, "Shop");
    put_text(script.header.model_version, "2.0.10");
    put_text(script.header.minimum_version, "2.0.2");
    ASSERT_TRUE(WriteScript(folder.path() + "/setup.inf", script));
    EXPECT_THAT(StartUp(set, 0).failure(), HasSubstr("Cannot find the existing installed program"));

    remember(u"UninstallString", "C:\\shop\\uninstall Shop");
    const struct {
        const char* installed;
        bool accepted;
    } kCases[] = {{"", true},       {"2.0.2", true},   {"2.0.9", true},
                  {"2.0.10", true}, {"2.0.11", false}, {"1", false}};
    for (const auto& row : kCases) {
        remember(u"InstalledVersion", row.installed);
        const StartUp start(set, 0);
        EXPECT_EQ(start.failure().empty(), row.accepted) << row.installed;
        EXPECT_EQ(start.folders.target, "C:\\shop");
    }
}

TEST(StartUp, WithSudoOnlyAnInstalledCopyIsRenewed) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can have come by sudo";
    const zntest::TempFolder folder;
    const std::string set = platform::to_utf8(platform::suite_path(folder.path()));
    ScriptPart script;
    script.header.install_kind = kFullInstallation;
    put_text(script.header.uninstall_key, "Shop");
    ASSERT_TRUE(WriteScript(folder.path() + "/setup.inf", script));
    setenv("SUDO_USER", "ann", 1);
    remember(u"InstalledPath", "");
    EXPECT_THAT(StartUp(set, 0).failure(), HasSubstr("without sudo"));
    remember(u"InstalledPath", "C:\\shop");
    EXPECT_EQ(StartUp(set, 0).failure(), "");
    remember(u"InstalledPath", "");
    unsetenv("SUDO_USER");
    EXPECT_EQ(StartUp(set, 0).failure(), "");
}

TEST(StartUp, AFolderMustHaveAName) {
    EXPECT_EQ(CheckTargetFolder("C:\\shop\\new one"), "");
    EXPECT_THAT(CheckTargetFolder("C:\\"), HasSubstr("needs a folder"));
    for (const char* wrong :
         {"C:\\a\\", "C:\\ a", "C:\\a.", "C:\\a/b", "\\\\a\\b", "Q:\\a", "C:a\\b"}) {
        EXPECT_THAT(CheckTargetFolder(wrong), HasSubstr("is not a valid folder name")) << wrong;
    }
}

}  // namespace
}  // namespace zn
