// Logins, as all consoles handle them. Until a user logs in, a console is the recorder's guest.
// Functions that need the context manager do nothing without one.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "app/context/recorders/events.h"

namespace zn {

struct Login {
    std::u16string id, password;
};

Login guest_login();
Login published_login();      // of the user who is logged in on this PC, otherwise the guest's
Login backup_folder_login();  // with which ConnectDvrSvr opens a folder

bool is_guest(const char16_t* id);  // ignores case
// False only for the guest without a password.
bool is_logged_in(const AppCtx& context);

// What a console does at its start: ConnectLocalDvrSvr with the published login.
int connect_local_recorder();

// Makes this the login of the context and its session, and asks for the user's rights (answer
// kPkGetUserPms).
void switch_login(AppCtx& context, const Login& login);
// The same for a user who has logged in or out in this console: on the local recorder the login is
// also published, and the other consoles follow.
void switch_and_share_login(AppCtx& context, const Login& login);
// Tells the other consoles that nobody is logged in on this PC any more. For a console that has
// lost its recorder.
void share_log_out();
// For g_uLoginMsg: switches the local recorder's context to the login of the other console, and
// returns the context. If there is none, connects the recorder with that login and returns null.
// Ignores this console's own message, and returns null.
AppCtx* follow_login(Param sender, Param item);

// The id of the text that says why a recorder refuses a login; `otherwise` when this PacketResult
// has no such text.
const char16_t* refusal_of_result(uint32_t result,
                                  const char16_t* otherwise = u"IDS_LOGIN_NO_ANSWER");
// For kCtxLoginFailed: the text of the message box, in the user's language.
std::u16string login_failure_text(const LoginFailure& failure);

}  // namespace zn
