#include "server/engine/context/server_accounts.h"

#include "server/engine/context/log/server_log.h"

namespace zn {

int ServerAccounts::PrepareAccDb(const char16_t* folder, bool first_start, ServerLog& log) {
    bool complete = true;
    const auto tell = [&](const char16_t* text) { log.WriteLog(kLogNormal, kLogDb, text); };
    const auto check = [&](int made, const char16_t* success, const char16_t* failure) {
        log.WriteLog(made ? kLogNormal : kLogCritical, kLogDb, made ? success : failure);
        if (!made) complete = false;
    };

    CsGuard guard(lock_);
    if (account_.LoadUser(folder) == 1) {
        tell(u"user account db loaded.");
    } else {
        // Critical, unless this is the first start: all passwords are lost with the file.
        log.WriteLog(first_start ? kLogNormal : kLogCritical, kLogDb,
                     u"user db not loaded. new user db creation.");
        check(
            account_.MakeDefaultUser(), u"new user account db is successfully created.",
            u"the accounts cannot be read, and nobody gets in. If the file \"keys\" was replaced, "
            u"put the old one back, and restart the recorder. If somebody has started the recorder "
            u"with sudo, give its folder back to it (chown). Otherwise stop it, delete user.dat* "
            u"in c/zorvane/setup, and start it: \"admin\" then has no password.");
    }
    check(account_.MakeDefaultLoginUser(),
          u"default login user account db is successfully created.",
          u"default login user creation fail.");
    if (account_.LoadGroup(folder) == 1) {
        tell(u"group db loaded.");
    } else {
        tell(u"group db not loaded. new group db creation.");
        check(account_.MakeDefaultGroup(), u"new group db is successfully created.",
              u"default group creation fail, and without groups nobody logs in. check who owns "
              u"group.dat in c/zorvane/setup, and that drive C: can be written. If that is well, "
              u"stop the recorder, delete group.dat* there, and start it.");
    }
    if (account_.IsRestored()) {
        log.WriteLog(kLogCritical, kLogDb,
                     u"user.dat or group.dat was lost, damaged or not readable. its last good copy "
                     u"is used.");
    }
    return complete;
}

void ServerAccounts::ReadAgain(const char16_t* folder, ServerLog& log) {
    const CsGuard one_at_a_time(saving);
    const CsGuard guard(lock_);
    const bool has_users = account_.GetUserCnt() > 0, has_groups = account_.GetGroupCnt() > 0;
    if ((has_users && has_groups) || (!has_users && account_.LoadUser(folder) != 1) ||
        (!has_groups && account_.LoadGroup(folder) != 1)) {
        return;
    }
    account_.MakeDefaultLoginUser();
    log.WriteLog(kLogNormal, kLogDb, u"the accounts can be read again, and users can log in.");
}

}  // namespace zn
