#include <gtest/gtest.h>

#include "common/sync/objects.h"
#include "platform/testing/test_aid.h"
#include "platform/windows/message.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"
#include "services/identity/server_info.h"

namespace zn {
namespace {

using Text = std::u16string_view;

uint32_t id_of(int family, int oem, int project, int edition, int application) {
    return family << 26 | oem << 18 | project << 12 | edition << 6 | application;
}

TEST(AppId, FindsAProgramAndItsSiblings) {
    SetZnAppId(kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppServer);
    EXPECT_EQ(GetZnAppId(), 0x0C08200Bu);
    EXPECT_TRUE(IsZnOem(kOemKro) && IsZnApp(kAppServer) && !IsZnPrj(kProjectCms));
    EXPECT_EQ(Text(GetZnAppFileName(GetZnAppId(), 1)), u"znkrostdsvr");
    EXPECT_EQ(Text(GetZnAppId(GetZnAppId())), u"zn kro standard server single-instance");
    EXPECT_EQ(Text(GetZnAppFileName(GetZnAppId(kAppBackup))), u"zncsbak");
    EXPECT_EQ(Text(GetZnAppFileName(GetZnAppId(kAppAudioServer))), u"p2p\\p2p");
    EXPECT_EQ(Text(GetZnAppFileName(GetZnAppId(kAppAudioServer), 1)), u"p2p");
    EXPECT_EQ(GetZnAppId(kOemVyr), id_of(3, 7, 2, 0, 11));

    EXPECT_EQ(Text(GetZnAppFileName(id_of(1, 9, 2, 5, 4))), u"zntqmstdset");
    EXPECT_EQ(GetZnAppFileName(id_of(1, 1, 2, 0, 3)), nullptr);
    EXPECT_EQ(ChToDiv(32), 33);
    EXPECT_EQ(ChToDiv(12), -1);
}

TEST(AppId, ChoosesVersionsByCustomer) {
    const auto version = [](int (*get)(ZNVER*)) {
        ZNVER filled{};
        if (get) get(&filled);
        return filled;
    };
    const struct {
        int family, oem;
        int (*server)(ZNVER*), (*cms)(ZNVER*);
    } cases[] = {{1, 0, nullptr, nullptr},
                 {1, 1, ver_get_zns, ver_get_zncms},
                 {1, 2, ver_get_kro_zns, nullptr},
                 {3, 2, ver_get_kro_zns, ver_get_kro_cms},
                 {3, 4, ver_get_pim_zns, ver_get_pim_cms},
                 {1, 7, nullptr, ver_get_zncms},
                 {4, 8, ver_get_zns, nullptr},
                 {1, 9, nullptr, nullptr}};
    for (const auto& c : cases) {
        EXPECT_EQ(GetZnsVersion(id_of(c.family, c.oem, 2, 0, 1)), version(c.server)) << c.oem;
        EXPECT_EQ(GetCmsVersion(id_of(c.family, c.oem, 2, 0, 1)), version(c.cms)) << c.oem;
    }
}

const zntest::Part recorder("publishing recorder", [](zntest::Channel& parent) {
    tagServerInfo info{};
    info.cameras = 16;
    SetServerInfo(&info);
    SetServerLoginInfo(u"ann", u"secret", 13000);
    parent.say(std::to_string(g_uUpgradeMsg));
    parent.hear();
    return 0;
});

TEST(ServerInfo, GoesFromProgramToProgram) {
    uint16_t port = 1;
    tagServerInfo info{};
    char16_t user[kLoginTextSize], password[kLoginTextSize];
    EXPECT_EQ(GetServerLoginInfo(user, password, port), 1);
    EXPECT_TRUE(port == 0 && !user[0] && !password[0]);
    EXPECT_EQ(GetServerInfo(&info), 0);

    zntest::Process other("publishing recorder");
    const std::string number = other.hear();
    EXPECT_EQ(number, std::to_string(platform::register_message(u"ZN_UPG_LOCAL_UPGRADE_MSG")));
    EXPECT_TRUE(GetServerInfo(&info) && info.cameras == 16);
    other.kill();
    EXPECT_EQ(GetServerInfo(&info), 0);

    SetServerLoginUser(std::u16string(300, 'a').c_str(), nullptr);
    GetServerLoginInfo(user, password, port);
    EXPECT_EQ(Text(user), std::u16string(255, 'a'));
    EXPECT_EQ(Text(password), u"secret");
    EXPECT_EQ(port, 13000);

    const Handle block = shm_alloc_exist(kLoginBlockName);
    ASSERT_EQ(shm_size(block), 1026u);
    EXPECT_EQ(Text(static_cast<char16_t*>(shm_attach(block)), 513).find(u"secret"), Text::npos);
}

}  // namespace
}  // namespace zn
