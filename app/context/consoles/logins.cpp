#include "app/context/consoles/logins.h"

#include "app/common/items/ipc_comm.h"
#include "app/common/programs/messages.h"
#include "app/context/recorders/ctx_mgr.h"
#include "common/ciphers/shared_keys.h"
#include "gui/engine/loaders/loaders.h"
#include "services/identity/app_id.h"
#include "services/identity/server_info.h"
#include "services/packets/codes.h"

namespace zn {
namespace {

int32_t item_for(const AppCtx& context) {
    if (!is_logged_in(context)) return IpcComm::kNoItem;
    IpcLogin item;
    item.SetAddr(context.GetIpv4(), context.GetPort());
    item.SetUser(context.GetId(), context.GetPwd());
    return GetIpcComm()->AddCommItem(item);
}

Login login_in(int32_t number) {
    const auto item = GetIpcComm()->GetCommItem(number);
    const auto* const login = dynamic_cast<const IpcLogin*>(item.get());
    return login ? Login{login->GetId(), login->GetPwd()} : guest_login();
}

}  // namespace

Login guest_login() { return {shared_keys().guest_login, u""}; }
Login backup_folder_login() { return {kBackupFolderId, shared_keys().folder_password}; }

Login published_login() {
    char16_t id[kLoginTextSize], password[kLoginTextSize];
    return CtxMgr::GetLoginUser(id, password) ? Login{id, password} : guest_login();
}

bool is_guest(const char16_t* id) { return ZnStringW(id).compare_nocase(guest_login().id) == 0; }

bool is_logged_in(const AppCtx& context) { return !is_guest(context.GetId()) || *context.GetPwd(); }

int connect_local_recorder() {
    const Login login = published_login();
    return GetCtxMgr() && GetCtxMgr()->ConnectLocalDvrSvr(login.id.c_str(), login.password.c_str());
}

void switch_login(AppCtx& context, const Login& login) {
    context.SetId(login.id.c_str());
    context.SetPwd(login.password.c_str());
    context.GetSession()->GetUserPms(context.GetId());
    context.GetSession()->SwitchLoginId(context.GetId(), 0);
}

void switch_and_share_login(AppCtx& context, const Login& login) {
    switch_login(context, login);
    if (!GetCtxMgr() || &context != GetCtxMgr()->GetLocalCtx()) return;
    CtxMgr::SetLoginUser(context.GetId(), context.GetPwd());
    post_message(HWND_BROADCAST, g_uLoginMsg, GetZnAppId(), item_for(context));
}

void share_log_out() {
    const Login guest = guest_login();
    CtxMgr::SetLoginUser(guest.id.c_str(), guest.password.c_str());
    post_message(HWND_BROADCAST, g_uLoginMsg, GetZnAppId(), IpcComm::kNoItem);
}

// Changes the login at the local recorder even while this console shows another recorder or a
// backup folder. Otherwise a user who has logged out would keep his rights at the local recorder.
AppCtx* follow_login(Param sender, Param item) {
    CtxMgr* const manager = GetCtxMgr();
    if (!manager || IsZnAppId(sender)) return nullptr;
    const Login login = login_in(static_cast<int32_t>(item));
    AppCtx* const local = manager->GetLocalCtx();
    if (local) {
        switch_login(*local, login);
    } else {
        manager->ConnectLocalDvrSvr(login.id.c_str(), login.password.c_str());
    }
    return local;
}

const char16_t* refusal_of_result(uint32_t result, const char16_t* otherwise) {
    switch (result) {
        case kResultUnknownUser:
        case kResultWrongPassword:
            return u"IDS_LOGIN_WRONG";
        case kResultUserDisabled:
            return u"IDS_LOGIN_DISABLED";
        case kResultOutsideTerm:
            return u"IDS_LOGIN_OUTSIDE_PERIOD";
        case kResultOutsideHours:
            return u"IDS_LOGIN_OUTSIDE_HOURS";
        case kResultAccountError:
        case kResultPasswordExpired:
            return u"IDS_LOGIN_CHANGE_AT_RECORDER";
        case kResultNoRemoteConnections:
        case kResultTooManyConnections:
            return u"IDS_LOGIN_NO_ROOM";
        default:
            return otherwise;
    }
}

std::u16string login_failure_text(const LoginFailure& failure) {
    if (failure.code == kResultUnknownUser) {
        const char16_t* const text = LoadStringW(u"IDS_LOGIN_USER_NOT_FOUND");
        return failure.text ? platform::format(u"%s\n\n%s", text, failure.text) : text;
    }
    if (failure.code == kResultTooManyConnections) return LoadStringW(u"IDS_LOGIN_EXCESS_CONNECT");
    if (failure.code == kResultWebRefused) return LoadStringW(u"IDS_REJECTED_MSG");
    if (const char16_t* const refusal = refusal_of_result(failure.code, nullptr))
        return LoadStringW(refusal);
    return platform::format(LoadStringW(u"IDS_LOGIN_UNKOWN_ERROR"), failure.code);
}

}  // namespace zn
