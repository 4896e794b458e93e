// Whether a user is who he says. The recorder of this PC hands out its accounts, and the console
// checks; any other recorder checks by itself. Functions that ask a recorder wait for its answer.
#pragma once

#include <optional>

#include "app/context/consoles/logins.h"
#include "common/accounts/account.h"

namespace zn {

class ZnSession;

// The id of the text that gives the reason; null when there is none.
using Refusal = const char16_t*;

bool is_of_this_pc(const ZnSession& session);

// ---- The recorder of this PC

bool fetch_accounts(ZnSession& session, Account& accounts);
Refusal refusal_of(Account::CheckPwd check);
// Tells the recorder that the user has had his first login, and perhaps has a new password.
bool save_login(ZnSession& session, const std::u16string& user,
                const std::optional<std::u16string>& new_password);

// ---- Any other recorder

// Checks the login on a second connection, because a recorder closes a connection on which it
// refuses a login.
Refusal check_at_recorder(const ZnSession& session, const Login& login, Bitmask256& rights);

}  // namespace zn
