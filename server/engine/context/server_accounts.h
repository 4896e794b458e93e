// The recorder's users and groups, behind the lock that Account itself does not have.
#pragma once

#include <string>

#include "common/accounts/account.h"
#include "common/sync/cs.h"

namespace zn {

class ServerLog;

class ServerAccounts {
 public:
    // Loads the files of the folder, or makes the defaults. 0 when one of them could not be made.
    int PrepareAccDb(const char16_t* folder, bool first_start, ServerLog& log);
    // When the accounts could not be read, and so nobody can log in: tries to read them again.
    void ReadAgain(const char16_t* folder, ServerLog& log);

    // The accounts, locked while this object lives. This line locks them until its end:
    //     accounts.Lock()->UserCheckPwd(name, password)
    // Copy a record that you need for longer: a pointer to it is only good under the lock.
    class Locked {
     public:
        Locked(Cs& lock, Account& account) : guard_(lock), account_(account) {}
        Account* operator->() const { return &account_; }
        Account& operator*() const { return account_; }

     private:
        CsGuard guard_;
        Account& account_;
    };
    Locked Lock() { return {lock_, account_}; }

    Cs saving;  // held while the accounts' files are written; taken before Lock()

 private:
    Cs lock_;
    Account account_;
};

}  // namespace zn
