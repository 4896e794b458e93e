#include "server/engine/context/server_accounts.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "platform/files/paths.h"
#include "server/engine/context/log/server_log.h"

namespace zn {
namespace {

TEST(ServerAccounts, LetUsersInAsSoonAsTheirFilesCanBeRead) {
    constexpr char16_t kFolder[] = u"C:\\accounts of a server";
    const std::string folder = platform::native_path(kFolder), away = folder + " away";
    ServerLog log;
    ASSERT_TRUE(ServerAccounts().PrepareAccDb(kFolder, true, log));
    std::filesystem::rename(folder, away);
    ASSERT_EQ(symlink(folder.c_str(), folder.c_str()), 0);

    ServerAccounts accounts;
    const auto login = [&] { return accounts.Lock()->UserCheckPwd(u"admin", u""); };
    EXPECT_FALSE(accounts.PrepareAccDb(kFolder, false, log));
    accounts.ReadAgain(kFolder, log);
    EXPECT_EQ(login(), Account::kNoSuchUser);
    unlink(folder.c_str());
    std::filesystem::rename(away, folder);
    accounts.ReadAgain(kFolder, log);
    EXPECT_EQ(login(), Account::kAccepted);
}

}  // namespace
}  // namespace zn
