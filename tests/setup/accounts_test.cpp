// The page for users and groups. While it is open, other consoles may change the recorder's lists.
#include "common/accounts/account.h"
#include "common/text/copy_text.h"
#include "config/records/system.h"
#include "platform/text/format.h"
#include "programs/setup/accounts/sys_usr_panel.h"
#include "tests/setup/attendant.h"
#include "tests/setup/page_host.h"

namespace zn {
namespace {

std::u16string worker = u"admin";

class Page : public SysUsrPanel {
    std::u16string logged_in() const override { return worker; }
};

constexpr char kRow[] = "IDC_USER_LIST", kGroupRow[] = "IDC_GROUP_LIST";

class AccountsPage : public testing::Test {
 protected:
    AccountsPage() {
        worker = u"admin";
        static int tests = 0;
        accounts.SetPath(format(u"C:\\accounts%d", ++tests).c_str());
        accounts.MakeDefault();
        add_user(u"Maria", u"Standard Users");
        add_user(u"Jonas", u"");
        host.on_load_sync = [this](int type, void* list) {
            const auto [image, length] = packed(type);
            return type == kSetupUsers ? Account::LoadUserListFromMem(static_cast<User::Map*>(list),
                                                                      image.get(), length)
                                       : Account::LoadGroupListFromMem(
                                             static_cast<Group::Map*>(list), image.get(), length);
        };
        host.on_save = [this](int type, const void* list, int) { return save(type, list); };
    }

    void add_user(const char16_t* name, const char16_t* group) {
        auto* const user = new ZNUSER(*accounts.GetUser(u"admin"));
        user->built_in = 0;
        user->rights = Bitmask256();
        put_text(user->name, name);
        put_text(user->group, group);
        accounts.AddUser(user);
    }

    std::pair<std::unique_ptr<uint8_t[]>, int> packed(int type) {
        uint8_t* image = nullptr;
        int length = 0;
        type == kSetupUsers ? accounts.SaveUser(image, length) : accounts.SaveGroup(image, length);
        return {std::unique_ptr<uint8_t[]>(image), length};
    }

    int save(int type, const void* list) {
        if (saves_left-- == 0) return 0;
        uint8_t* image = nullptr;
        int length = 0;
        if (type == kSetupUsers) {
            Account::SaveUserListToMem(image, length, static_cast<const User::Map*>(list));
            accounts.LoadUser(image, length);
        } else if (type == kSetupGroups) {
            Account::SaveGroupListToMem(image, length, static_cast<const Group::Map*>(list));
            accounts.LoadGroup(image, length);
        }
        delete[] image;
        EXPECT_TRUE(can_admin_get_in(*accounts.GetAllUsersList()));
        EXPECT_TRUE(may(u"Maria", PMS_WATCH_PLB)) << "lost between two requests";
        return 1;
    }

    void open() {
        host.give(cfgSET_SYS_USER{.szDefLoginId = u"Maria"});
        for (const int type : {kSetupUsers, kSetupGroups}) {
            const auto [image, length] = packed(type);
            host.give(type, image.get(), length);
        }
    }
    // The users are admin, Jonas and Maria; the groups Administrators, Power, Restricted, Standard.
    void pick(const char* list, int row) {
        host.user.click(list, platform::POINT{60, 24 + 12 + row * 24});
    }
    void retype(const char* edit, const char* text) {
        host.user.click(edit);
        host.user.key("Ctrl+A");
        host.user.type(text);
    }
    void keep_picture(const char* name) {
        if (const char* const folder = getenv("ZN_PICTURES"))
            host.user.picture(folder + std::string("/") + name);
    }
    // Picks the last group, which lies below the visible part of its list.
    void pick_standard_users() {
        pick(kGroupRow, 0);
        host.user.key("End");
    }
    bool may(const char16_t* user, int16_t right) {
        Bitmask256 rights;
        accounts.GetUsrPermission(user, rights);
        return rights.GetBit(right);
    }

    Account accounts;
    int saves_left = -1;
    PageHost host{u"IDP_SYS_USR", []() -> Panel* { return new Page; }};
};

TEST_F(AccountsPage, ALookChangesNothing) {
    open();
    for (const int row : {0, 1, 2}) pick(kRow, row);
    keep_picture("user.png");
    pick_standard_users();
    keep_picture("group.png");
    EXPECT_EQ(host.leave(), 1);
}

TEST_F(AccountsPage, KeepsWhatOthersHaveChangedMeanwhile) {
    open();
    pick(kRow, 2);
    put_text(accounts.GetUser(u"Maria")->password, u"her own");
    retype("IDC_ACCOUNT_PHONE_EDIT", "555 0142");
    host.user.click("IDC_PMS_PLB_BACKUP");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(host.saves, std::vector{-kSetupUsers});
    const ZNUSER& maria = *accounts.GetUser(u"Maria");
    EXPECT_EQ(std::u16string(maria.password), u"her own");
    EXPECT_EQ(std::u16string(maria.phone), u"555 0142");
    EXPECT_TRUE(may(u"Maria", PMS_PLB_BACKUP));
    EXPECT_EQ(host.leave(), 1) << "what was saved is no change any more";
}

TEST_F(AccountsPage, ARenamedGroupCostsNobodyHisRightsWhereverItStops) {
    for (const int stop_at : {1, 2, 0}) {
        saves_left = -1;
        open();
        host.saves.clear();
        pick_standard_users();
        retype("IDC_ACCOUNT_NAME_EDIT", "Till");
        saves_left = stop_at;
        EXPECT_EQ(host.leave(IDYES), 0);
        saves_left = -1;
        host.saves.clear();
        EXPECT_EQ(host.leave(IDYES), 1);
        EXPECT_EQ(host.saves.back(), -kSetupGroups);
        EXPECT_EQ(std::u16string(accounts.GetUser(u"Maria")->group), u"Till");
        EXPECT_EQ(accounts.GetGroupCnt(), 4u);
        // Gives the group its old name back, for the next round.
        retype("IDC_ACCOUNT_NAME_EDIT", "Standard Users");
        host.saves.clear();
        EXPECT_EQ(host.leave(IDYES), 1);
        EXPECT_EQ(host.saves, (std::vector{kSetupGroups, kSetupUsers, -kSetupGroups}));
    }
}

TEST_F(AccountsPage, NobodyLocksTheOwnerOut) {
    open();
    pick(kRow, 0);
    for (const char* const fixed :
         {"IDC_USER_DEL", "IDC_ACCOUNT_NAME_EDIT", "IDC_PMS_WCH_LOGIN", "IDC_PMS_PLB_LOGIN",
          "IDC_PMS_SET_LOGIN", "IDC_ACCOUNT_PWD_USE_EXPICY", "IDC_ACCOUNT_PW_EXP_EDIT"})
        EXPECT_FALSE(host.user.enabled(fixed)) << fixed;
    retype("IDC_ACCOUNT_PWD_EDIT", "secret");
    host.page().OnCameraUse();
    EXPECT_EQ(host.leave(), 0);
    EXPECT_EQ(host.told(), "The two passwords are not the same.\n");
    retype("IDC_ACCOUNT_PWD_AGAIN_EDIT", "secret");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(accounts.UserCheckPwd(u"admin", u"secret"), Account::kAccepted);
    pick(kGroupRow, 0);
    EXPECT_FALSE(host.user.enabled("IDC_ACCOUNT_NAME_EDIT"));
}

TEST_F(AccountsPage, OnlyAdministratorsEdit) {
    worker = u"Jonas";  // with the right to see the page, but no more
    open();
    pick(kRow, 1);
    for (const char* const edit : {"IDC_USER_ADD", "IDC_GROUP_ADD", "IDC_USER_DEL",
                                   "IDC_ACCOUNT_PHONE_EDIT", "IDC_PMS_SVR_STOP"})
        EXPECT_FALSE(host.user.enabled(edit)) << edit;
    host.allow(PMS_SET_USER, false);
    EXPECT_FALSE(host.user.enabled(kRow));
    EXPECT_EQ(host.user.describe(kRow), "") << "who they are is not for everybody";
    EXPECT_EQ(host.user.text("IDC_ACCOUNT_PWD_EDIT"), "");
}

TEST_F(AccountsPage, ABoxOfAMemberSaysWhatComesFromTheGroup) {
    open();
    pick(kRow, 2);
    EXPECT_EQ(host.user.describe("IDC_PMS_WCH_PLB"), "state 2");
    for (const char* const state : {"checked", "state 2", "checked"}) {
        host.user.click("IDC_PMS_WCH_PLB");
        EXPECT_EQ(host.user.describe("IDC_PMS_WCH_PLB"), state);
    }
    for (const char* const state : {"checked", ""}) {
        host.user.click("IDC_PMS_SVR_STOP");
        EXPECT_EQ(host.user.describe("IDC_PMS_SVR_STOP"), state);
    }
}

TEST_F(AccountsPage, APasswordLastsAYearAtMost) {
    open();
    pick(kRow, 1);
    host.user.click("IDC_ACCOUNT_PWD_USE_EXPICY");
    EXPECT_EQ(host.user.text("IDC_ACCOUNT_PW_EXP_EDIT"), "1");
    {
        const Attendant closer(host.user, "IDC_MSGBOX_1", [&] { host.user.click("IDC_MSGBOX_1"); });
        retype("IDC_ACCOUNT_PW_EXP_EDIT", "400");
    }
    EXPECT_EQ(host.user.text("IDC_ACCOUNT_PW_EXP_EDIT"), "365");
    retype("IDC_ACCOUNT_ALARM_EXP_EDIT", "7");
    retype("IDC_ACCOUNT_PW_EXP_EDIT", "14");
    EXPECT_EQ(host.user.text("IDC_ACCOUNT_ALARM_EXP_EDIT"), "7") << "the password lasts longer";
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_EQ(accounts.GetUser(u"Jonas")->warning_days, 7);
    retype("IDC_ACCOUNT_PW_EXP_EDIT", "");
    for (const char* const key : {"Delete", "Tab"}) host.user.key(key);
    EXPECT_EQ(host.user.text("IDC_ACCOUNT_PW_EXP_EDIT"), "14") << "nothing was typed";
    retype("IDC_ACCOUNT_PW_EXP_EDIT", "5");
    EXPECT_EQ(host.leave(), 0) << "nobody can be warned before he has it";
    EXPECT_EQ(host.user.text("IDC_ACCOUNT_ALARM_EXP_EDIT"), "5");
    EXPECT_GT(accounts.GetUser(u"Jonas")->password_expiry, 0);
}

TEST_F(AccountsPage, ANewUserIsChosenAndHasNoRightsYet) {
    open();
    {
        const Attendant closer(host.user, "IDC_MSGBOX_1", [&] { host.user.click("IDC_MSGBOX_1"); });
        const Attendant typist(host.user, "IDP_ACCOUNT_USR", [&] {
            for (const char* const name : {"Maria", "Till 1"}) {  // the first is taken
                retype("IDC_USR_NAME_EDIT", name);
                keep_picture("new-user.png");
                host.user.click("IDP_ACCOUNT_USR/IDC_OK");
            }
        });
        host.user.click("IDC_USER_ADD");
    }
    EXPECT_EQ(host.user.text("IDC_ACCOUNT_NAME_EDIT"), "Till 1");
    EXPECT_EQ(host.leave(IDYES), 1);
    EXPECT_TRUE(accounts.IsExistUser(u"Till 1"));
    EXPECT_FALSE(may(u"Till 1", PMS_WATCH_LOGIN));
}

}  // namespace
}  // namespace zn
