#include <gmock/gmock.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <random>

#include "common/accounts/account.h"
#include "common/accounts/pair_store.h"
#include "common/ciphers/shared_keys.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class AccountsTest : public testing::Test {
 protected:
    AccountsTest() {
        fs_del_dir(kFolder);
        setenv("TZ", "UTC", 1);
    }

    static ZNUSER* user(const char16_t* name, const char16_t* password = u"") {
        auto* made = new ZNUSER{};
        made->enabled = 1;
        std::u16string_view(name).copy(made->name, 255);
        std::u16string_view(password).copy(made->password, 255);
        std::fill(std::begin(made->hours), std::end(made->hours), 1);
        return made;
    }

    static std::vector<uint8_t> read(const char16_t* path) {
        FileIO file;
        file.Open(path, kFileRead);
        std::vector<uint8_t> bytes(file.GetFileSize32());
        file.Read(bytes.data(), bytes.size());
        return bytes;
    }
    static void damage(const char16_t* path) {
        FileIO file;
        ASSERT_TRUE(file.Open(path, kFileRead | kFileWrite));
        file.WriteAt(0, "damaged", 7);
    }
    template <class Map>
    static std::vector<std::u16string> names(const Map* map) {
        std::vector<std::u16string> all;
        for (const auto& [name, record] : *map) all.push_back(name);
        return all;
    }

    static constexpr char16_t kFolder[] = u"C:\\accounts";
    static constexpr char16_t kUsers[] = u"C:\\accounts\\user.dat";
    const std::u16string guest_ = shared_keys().guest_login;
};

TEST_F(AccountsTest, DefaultsAreSavedAndReadBack) {
    Account made;
    EXPECT_EQ(made.Load(kFolder), 0);
    EXPECT_EQ(made.MakeDefault(), 1);
    EXPECT_EQ(made.MakeDefault(), 0);
    EXPECT_EQ(read(kUsers).size(), 7552u);
    EXPECT_EQ(read(u"C:\\accounts\\group.dat").size(), 5440u);

    Account account;
    EXPECT_EQ(account.Load(kFolder), 1);
    EXPECT_THAT(names(account.GetAllUsersList()), ElementsAre(u"admin", guest_));
    EXPECT_THAT(
        names(account.GetAllGroupList()),
        ElementsAre(u"Administrators", u"Power Users", u"Restricted Users", u"Standard Users"));
    EXPECT_EQ(account.UserCheckPwd(u"admin", u""), Account::kAccepted);
    EXPECT_EQ(account.UserCheckPwd(guest_.c_str(), u""), Account::kAccepted);
    EXPECT_EQ(account.DelUser(u"admin"), 0);
    EXPECT_EQ(account.MakeDefaultLoginUser(), 1);

    Bitmask256 rights;
    account.GetGrpPermission(u"Power Users", rights);
    EXPECT_EQ(rights.GetBit(161) + rights.GetBit(PMS_SET_CAM), 0);
    EXPECT_EQ(rights.GetBit(PMS_SET_AUD) + rights.GetBit(PMS_CAM32), 2);
    account.GetUsrPermission(guest_.c_str(), rights);
    EXPECT_EQ(rights.GetBit(PMS_WATCH_LOGIN) + rights.GetBit(PMS_CAM1), 2);
    EXPECT_EQ(rights.GetBit(PMS_PLB_LOGIN), 0);
}

TEST_F(AccountsTest, RemovesTheGuestOfFormerKeys) {
    Account account;
    account.LoadUser(kFolder);
    ASSERT_EQ(account.MakeDefaultUser(), 1);
    for (const char16_t* name : {u"guest of before", u"max"}) account.AddUser(user(name));
    account.GetUser(u"guest of before")->built_in = 1;
    EXPECT_EQ(account.MakeDefaultLoginUser(), 1);
    Account saved;
    EXPECT_EQ(saved.LoadUser(kFolder), 1);
    EXPECT_THAT(names(saved.GetAllUsersList()), ElementsAre(u"admin", guest_, u"max"));
}

TEST_F(AccountsTest, MakesNoDefaultsWhenTheFolderCannotBeRead) {
    const std::string folder = platform::native_path(kFolder);
    // Even root can't open a link to itself.
    ASSERT_EQ(symlink(folder.c_str(), folder.c_str()), 0);
    Account account;
    EXPECT_EQ(account.Load(kFolder), 0);
    EXPECT_EQ(account.MakeDefault() + account.MakeDefaultLoginUser(), 0);
    EXPECT_EQ(account.GetUserCnt() + account.GetGroupCnt(), 0u);
    unlink(folder.c_str());
}

TEST_F(AccountsTest, LoginIsCheckedInOrder) {
    Account account;
    utime now;
    getcurutime(&now);
    const int32_t seconds = static_cast<int32_t>((now - kUnixEpoch) / kSecond);
    SYSTEMTIME local;
    utime_to_localstm(now + kMinute, local);
    const struct {
        void (*change)(ZNUSER&);
        int result;
    } cases[] = {
        {[](ZNUSER&) {}, Account::kAccepted},
        {[](ZNUSER& u) { u.password[0] = 'P'; }, Account::kWrongPassword},
        {[](ZNUSER& u) { u.enabled = 0, u.usable_from = u.usable_until = 1; }, Account::kDisabled},
        {[](ZNUSER& u) { u.usable_from = u.usable_until = 1; }, Account::kOutsidePeriod},
        {[](ZNUSER& u) { u.usable_until = 1; }, Account::kAccepted},
        {[](ZNUSER& u) { std::fill(u.hours, u.hours + 168, 0); }, Account::kOutsideHours},
        {[](ZNUSER& u) { u.first_login = u.change_password = 1, u.password_expiry = 1; },
         Account::kChangePassword},
        {[](ZNUSER& u) { u.first_login = 1; }, Account::kAccepted},
        {[](ZNUSER& u) { getcurutime(&u.password_expiry), u.password_expiry += 23 * kHour; },
         Account::kPasswordExpired},
        {[](ZNUSER& u) { getcurutime(&u.password_expiry), u.password_expiry += 25 * kHour; },
         Account::kAccepted},
        {[](ZNUSER& u) { u.password_expiry = INT64_MAX; }, Account::kAccepted},
        {[](ZNUSER& u) { u.password_expiry = INT64_MIN; }, Account::kPasswordExpired},
    };
    for (const auto& c : cases) {
        ZNUSER* changed = user(u"eva", u"pass");
        c.change(*changed);
        account.AddUser(changed);
        EXPECT_EQ(account.UserCheckPwd(u"eva", u"pass"), c.result) << &c - cases;
        account.DelUser(u"eva");
    }
    EXPECT_EQ(account.UserCheckPwd(u"eva", u"pass"), Account::kNoSuchUser);

    ZNUSER* now_only = user(u"now");
    std::fill(std::begin(now_only->hours), std::end(now_only->hours), 0);
    now_only->usable_from = seconds - 9, now_only->usable_until = seconds + 999;
    // The hour may end while the test runs.
    for (const utime at : {now, now + kMinute}) {
        utime_to_localstm(at, local);
        now_only->hours[local.wDayOfWeek * 24 + local.wHour] = 1;
    }
    account.AddUser(now_only);
    EXPECT_EQ(account.UserCheckPwd(u"now", u""), Account::kAccepted);
}

TEST_F(AccountsTest, RightsComeFromUserAndGroup) {
    Account account;
    account.Load(kFolder);
    account.MakeDefaultGroup();
    const auto member = [&](const char16_t* name, const char16_t* group) {
        ZNUSER* made = user(name);
        Bitmask256::FromStruct(made->rights).SetBit(32, 1);
        std::u16string_view(group).copy(made->group, 255);
        account.AddUser(made);
    };
    member(u"eva", u"Restricted Users");
    member(u"max", u"Administrators");
    member(u"admin", u"no such group");
    const auto rights = [&](const char16_t* name) {
        Bitmask256 set;
        account.GetUsrPermission(name, set);
        std::vector<int> numbers;
        for (int i = 0; i < 256; ++i) {
            if (set.GetBit(i)) numbers.push_back(i);
        }
        return numbers;
    };
    EXPECT_THAT(rights(u"eva"), ElementsAre(32, 34, 51));
    EXPECT_THAT(rights(u"admin"), ElementsAre(32));
    EXPECT_THAT(rights(u"nobody"), IsEmpty());
    EXPECT_EQ(account.IsAdmin(u"max", 1), 1);
    EXPECT_EQ(account.IsAdmin(u"max", 0) + account.IsAdmin(u"eva", 1), 0);
    EXPECT_EQ(account.IsAdmin(u"admin", 0), 1);
}

TEST_F(AccountsTest, PasswordsExpireAtTheEndOfADay) {
    const auto at = [](int year, int month, int day, int hour, int minute, int second) {
        const SYSTEMTIME stm = {
            uint16_t(year),   uint16_t(month),  0, uint16_t(day), uint16_t(hour),
            uint16_t(minute), uint16_t(second), 0};
        utime time;
        stmtoutime(&stm, nullptr, &time, 0);
        return time;
    };
    EXPECT_EQ(PasswordExpiry(at(2007, 1, 31, 10, 0, 0), 30, kPasswordDays),
              at(2007, 3, 2, 23, 59, 59));
    EXPECT_EQ(PasswordExpiry(at(2008, 1, 31, 10, 0, 0), 30, kPasswordDays),
              at(2008, 3, 1, 23, 59, 59));
    EXPECT_EQ(PasswordExpiry(at(2007, 11, 15, 10, 0, 0), 2, kPasswordMonths),
              at(2008, 1, 15, 23, 59, 59));
    EXPECT_EQ(PasswordExpiry(at(2007, 1, 31, 0, 0, 0), 1, kPasswordMonths),
              at(2007, 3, 3, 23, 59, 59));
}

TEST_F(AccountsTest, ImagesReplaceAllOrNothing) {
    Account account, console;
    account.SetPath(kFolder);
    account.MakeDefaultUser();
    console.AddUser(user(u"eva"));
    uint8_t* image;
    int length;
    ASSERT_EQ(console.SaveUser(image, length), 1);
    std::vector<uint8_t> without_admin(image, image + length);
    delete[] image;
    EXPECT_EQ(account.LoadUser(without_admin.data(), length), 0);

    console.AddUser(user(u"admin"));
    ASSERT_EQ(console.SaveUser(image, length), 1);
    std::vector<uint8_t> good(image, image + length);
    delete[] image;
    std::vector<uint8_t> damaged = good;
    damaged[3776] ^= 1;
    EXPECT_EQ(account.LoadUser(damaged.data(), length), 0);
    EXPECT_EQ(account.LoadUser(good.data(), 3775), 0);
    EXPECT_THAT(names(account.GetAllUsersList()), ElementsAre(u"admin", guest_));

    good.resize(length + 100);
    EXPECT_EQ(account.LoadUser(good.data(), length + 100), 1);
    EXPECT_THAT(names(account.GetAllUsersList()), ElementsAre(u"admin", u"eva"));

    User::Map list;
    EXPECT_EQ(Account::LoadUserListFromMem(&list, damaged.data(), length), 0);
    EXPECT_THAT(list, IsEmpty());
    EXPECT_EQ(Account::LoadUserListFromMem(&list, good.data(), length), 1);
    EXPECT_THAT(names(&list), ElementsAre(u"admin", u"eva"));
    for (const auto& [name, record] : list) delete record;

    Account empty;
    EXPECT_EQ(empty.SaveUser(image, length), 0);
    EXPECT_EQ(image, nullptr);
}

TEST_F(AccountsTest, TextsWithoutAnEndAreCut) {
    ZNUSER* endless = user(u"");
    std::fill(std::begin(endless->name), std::end(endless->name), u'x');
    User users;
    users.AddUsr(endless);
    EXPECT_EQ(users.IsExistUsr(std::u16string(255, u'x').c_str()), 1);
}

TEST_F(AccountsTest, ADamagedFileGivesWayToTheLastGoodOne) {
    Account account;
    account.SetPath(kFolder);
    account.MakeDefault();
    account.AddUser(user(u"eva"));
    ASSERT_EQ(account.SaveUser(kFolder), 1);
    damage(kUsers);

    Account restored;
    EXPECT_EQ(restored.Load(kFolder), 1);
    EXPECT_TRUE(restored.IsRestored());
    EXPECT_EQ(restored.IsExistUser(u"eva"), 1);
    EXPECT_EQ(fs_is_exist(u"C:\\accounts\\user.dat.bad"), 1);
    EXPECT_EQ(restored.Load(kFolder), 1);
    EXPECT_FALSE(restored.IsRestored());

    // A file that has lost its last records can be read, but its copy has more.
    for (const int length : {4000, 2 * 3776}) {
        FileIO file;
        file.Open(kUsers, kFileRead | kFileWrite);
        file.SetFileSize32(length);
        file.Close();
        EXPECT_EQ(restored.Load(kFolder), 1);
        EXPECT_EQ(restored.GetUserCnt(), 3u);
    }

    fs_del_file(kUsers);
    EXPECT_EQ(restored.Load(kFolder), 1);
    EXPECT_EQ(restored.GetUserCnt(), 3u);
    EXPECT_EQ(fs_is_exist(kUsers), 1);

    // When the file and its copy are both damaged, no accounts are loaded, but no defaults replace
    // the file either.
    const std::vector<uint8_t> whole = read(kUsers);
    for (const char16_t* path : {kUsers, u"C:\\accounts\\user.dat.good"})
        fs_replace_file(path, whole.data(), 300);
    Account cut;
    EXPECT_EQ(cut.Load(kFolder) + cut.IsRestored() + cut.MakeDefaultUser(), 0);
    for (const char16_t* path : {kUsers, u"C:\\accounts\\user.dat.good"}) {
        fs_replace_file(path, whole.data(), whole.size());
        damage(path);
    }
    Account lost;
    EXPECT_EQ(lost.Load(kFolder), 0);
    EXPECT_EQ(lost.MakeDefaultUser() + lost.MakeDefaultLoginUser(), 0);
    EXPECT_EQ(lost.GetUserCnt(), 0u);
    EXPECT_EQ(lost.SaveUser(kFolder), 4);
    lost.AddUser(user(u"max"));
    EXPECT_EQ(lost.SaveUser(kFolder), 4);
    EXPECT_EQ(read(kUsers).size(), 3 * 3776u) << "with the right key they can be read again";
}

TEST_F(AccountsTest, NoTwoUsersGetOneName) {
    Account account;
    account.AddUser(user(u"eva"));
    account.AddUser(user(u"max"));
    const std::unique_ptr<ZNUSER> twin(user(u"eva"));
    EXPECT_EQ(account.UpdateUser(u"max", twin.get()), 0);
    EXPECT_EQ(account.SaveUser(kFolder), 1);
    *account.GetUser(u"max") = *twin;
    EXPECT_EQ(account.SaveUser(kFolder), 4);
    EXPECT_EQ(Account().LoadUser(kFolder), 1);
}

// The writer saves 3 and 5 users in turn until it is killed.
TEST_F(AccountsTest, AKilledWriterLeavesTheOldFileOrTheNew) {
    User users;
    users.SetPath(kFolder, u"user.dat");
    for (const char16_t* name : {u"a", u"b", u"c"}) users.AddUsr(user(name));
    ASSERT_EQ(users.Save(), 1);
    std::mt19937 random(1);
    for (int i = 0; i < 200; ++i) {
        const pid_t writer = fork();
        if (writer == 0) {
            for (;;) {
                users.AddUsr(user(u"d"));
                users.AddUsr(user(u"e"));
                users.Save();
                users.DelUsr(u"d");
                users.DelUsr(u"e");
                users.Save();
            }
        }
        usleep(random() % 4000);
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        User found;
        found.SetPath(kFolder, u"user.dat");
        ASSERT_EQ(found.Load(), 1);
        ASSERT_FALSE(found.IsRestored());
        ASSERT_TRUE(found.GetUsrCnt() == 3 || found.GetUsrCnt() == 5) << found.GetUsrCnt();
    }
}

TEST_F(AccountsTest, PairsOfGroupAndUserAreKeptInTheirOrder) {
    constexpr char16_t kPairs[] = u"C:\\accounts\\pairs.dat";
    fs_mak_dir(kFolder);
    const auto add = [](GUSet& pairs, const char16_t* group, const char16_t* user, int built_in) {
        auto pair = std::make_unique<GUSET>();
        std::u16string_view(group).copy(pair->group, 255);
        std::u16string_view(user).copy(pair->user, 255);
        pair->built_in = built_in;
        const int added = pairs.Add(pair.get());
        if (added) pair.release();
        return added;
    };
    GUSet made;
    EXPECT_EQ(add(made, u"Till", u"bob", 0), 1);
    EXPECT_EQ(add(made, u"Owners", u"ann", 1), 1);
    EXPECT_EQ(add(made, u"Till", u"ann", 0), 1);
    EXPECT_EQ(add(made, u"Till", u"bob", 1), 0);
    EXPECT_EQ(GUSet::IsExist(kPairs), -1);
    EXPECT_EQ(made.Save(kPairs), 1);
    EXPECT_EQ(GUSet::IsExist(kPairs), 3);
    EXPECT_EQ(read(kPairs).size(), 3 * 1040u);

    GUSet pairs;
    EXPECT_EQ(pairs.Load(kPairs), 1);
    EXPECT_EQ(pairs.Load(kPairs), 0);  // refuses pairs that it has
    ZnStringW users;
    EXPECT_EQ(pairs.GetUsrs(u"Till", users), 2);
    EXPECT_EQ(users, u"bob;ann;");
    EXPECT_EQ(pairs.EnumInitUsr(u"ann"), 1);
    EXPECT_EQ(pairs.EnumGetNextGrp(), std::u16string(u"Owners"));
    EXPECT_EQ(pairs.EnumGetNextGrp(), std::u16string(u"Till"));
    EXPECT_EQ(pairs.EnumGetNextGrp(), nullptr);

    EXPECT_EQ(pairs.Del(u"Owners", u"ann"), 0);
    EXPECT_EQ(pairs.DelAllGrp(u"ann"), 1);
    EXPECT_EQ(pairs.Exist(u"Till", u"ann"), 0);
    EXPECT_EQ(pairs.IsReserved(u"Owners", u"ann"), 1);
    damage(kPairs);
    EXPECT_EQ(GUSet().Load(kPairs), 0);
}

}  // namespace
}  // namespace zn
