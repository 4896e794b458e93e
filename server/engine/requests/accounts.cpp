// Users and groups. A console fetches a whole file of them, changes it and sends it back.
#include <map>

#include "config/setup_manager.h"
#include "server/engine/context/server_accounts.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/requests/handlers.h"
#include "services/identity/messages.h"
#include "services/identity/server_info.h"
#include "services/packets/notification_bodies.h"

namespace zn::requests {
namespace {

// The bytes of the users' or the groups' file. Empty if `file` is neither.
PacketBytes image_of(Account& accounts, uint32_t file) {
    uint8_t* image = nullptr;
    int length = 0;
    if (file == kAccountUsers) accounts.SaveUser(image, length);
    if (file == kAccountGroups) accounts.SaveGroup(image, length);
    const std::unique_ptr<uint8_t[]> owned(image);
    return image ? PacketBytes(image, image + length) : PacketBytes();
}

bool keeps_owner(const Account& accounts, uint32_t file) {
    return file == kAccountUsers ? can_admin_get_in(*accounts.GetAllUsersList())
                                 : has_administrators(*accounts.GetAllGroupList());
}

bool load(Account& accounts, uint32_t file, const PacketBytes& image) {
    const size_t record = file == kAccountUsers ? User::kStoredSize : Group::kStoredSize;
    if (image.size() % record != 0) return false;  // the rest of the list was lost on its way
    const int length = static_cast<int>(image.size());
    return (file == kAccountUsers ? accounts.LoadUser(image.data(), length)
                                  : accounts.LoadGroup(image.data(), length)) == 1;
}

// Saves the accounts that a console has sent, and returns them as they were saved. Returns nothing
// when they cannot be read or saved, or would lock the owner out. The accounts in use are not
// locked meanwhile, because logins would wait for the disk.
PacketBytes save(uint32_t file, const PacketBytes& image, bool must_keep_owner) {
    Account sent;
    if (!load(sent, file, image) || (must_keep_owner && !keeps_owner(sent, file))) return {};
    const char16_t* const folder = SetupManager::GetRepositoryName();
    const bool saved = file == kAccountUsers
                           ? sent.SaveUser(folder) == 1 && sent.MakeDefaultLoginUser()
                           : sent.SaveGroup(folder) == 1;
    return saved ? image_of(sent, file) : PacketBytes();
}

using Passwords = std::map<std::u16string, std::u16string>;

Passwords passwords_of(const Account& accounts) {
    Passwords passwords;
    for (const auto& [name, user] : *accounts.GetAllUsersList()) passwords[name] = user->password;
    return passwords;
}

// The users' records, to find out whether somebody has changed a setting. `first_login` is left
// out, because a console changes it by itself when a user logs in for the first time.
std::string settings_of_users(const Account& accounts) {
    std::string settings;
    for (const auto& [name, record] : *accounts.GetAllUsersList()) {
        ZNUSER user = *record;
        user.first_login = 0;
        settings.append(reinterpret_cast<const char*>(&user), sizeof user);
    }
    return settings;
}

void tell_password(ZnClient& client, const std::u16string& before, const std::u16string& now) {
    const auto old_password = encipher_password(before), new_password = encipher_password(now);
    if (!old_password || !new_password) return;
    const PKB_NET_INFO_CHG_ASK change{kNetPasswordChanged, 0, 0, *old_password, *new_password};
    client.Push(make_packet(kNotifyNetChange, write_body(change)));
}

// Tells changed passwords to this PC's consoles and to the connection over which they came, so that
// these stay logged in. Nobody else on another PC is told: somebody who is logged in there with the
// old password may be the very reason for the change. Called under the accounts' lock, so that
// these logins are never judged with the old password.
void hand_on_passwords(Request& request, const Passwords& before, const Passwords& now) {
    const auto changed = [&](const std::u16string& user) {
        const auto old = before.find(user), found = now.find(user);
        const bool has_changed =
            old != before.end() && found != now.end() && old->second != found->second;
        return has_changed ? &found->second : nullptr;
    };
    char16_t here[kLoginTextSize];
    if (GetServerLoginUser(here, nullptr)) {
        if (const auto* const password = changed(here)) SetServerLoginUser(here, password->c_str());
    }
    for (const auto& client : request.ctx.clients().All()) {
        if (!client->is_local() && client.get() != &request.client) continue;
        PeerLogin login = client->login();
        const std::u16string* const password = changed(login.proven);
        if (!password) continue;
        login.password = *password;
        client->set_login(login);
        const bool is_guest = login.user != login.proven;
        if (client->is_console() && !is_guest)
            tell_password(*client, before.at(login.user), *password);
    }
}

}  // namespace

// For a user who could not log in any more, the answer is an error, so that this PC's consoles log
// him out.
bool get_user_rights(Request& request, const PKB_USER_PMS_REQ& body) {
    PKB_USER_PMS_RSP answer{body.user};
    const bool has_any = [&] {
        const auto accounts = request.ctx.accounts().Lock();
        const ZNUSER* const user = accounts->GetUser(body.user.c_str());
        return user && accounts->StillGetsIn(user->name, user->password) &&
               accounts->GetUsrPermission(user->name, answer.rights) == 1;
    }();
    return has_any ? request.Answer(answer)
                   : request.Answer(PKB_USER_PMS_RSP{}, kResultAccountError);
}

bool get_account(Request& request, const uint32_t& file) {
    const PacketBytes image = image_of(*request.ctx.accounts().Lock(), file);
    return request.Answer(PKB_GET_ACCOUNT_RSP{image.empty() ? 0 : file, image});
}

bool set_account(Request& request, const PKB_SET_ACCOUNT_REQ& body) {
    const uint32_t file = body.flags & (kAccountGroups | kAccountUsers);
    if (file == 0) return request.Answer();
    if (file != kAccountGroups && file != kAccountUsers) return request.Answer(kResultFailed);

    bool replaced, is_login;
    {
        const CsGuard one_at_a_time(request.ctx.accounts().saving);
        const bool has_owner = keeps_owner(*request.ctx.accounts().Lock(), file);
        const PacketBytes saved = save(file, body.image, has_owner);
        const auto accounts = request.ctx.accounts().Lock();
        const std::string users = settings_of_users(*accounts);
        const Passwords before = passwords_of(*accounts);
        replaced = !saved.empty() && load(*accounts, file, saved);
        hand_on_passwords(request, before, passwords_of(*accounts));
        is_login = file == kAccountUsers && users == settings_of_users(*accounts);
    }
    if (replaced && body.flags & kAccountAnnounce) request.AnnounceSaved(kAccountsChanged);
    if (replaced && !is_login) request.LogSaved(file == kAccountUsers ? u"User" : u"Group");
    // Sends the new password before the answer that says that it is saved.
    request.client.SendPushed();
    request.Done(replaced);
    apply_rights(request.ctx);  // last, because it may end this very connection
    return true;
}

}  // namespace zn::requests
