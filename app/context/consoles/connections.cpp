#include "app/context/consoles/connections.h"

#include "app/common/items/ipc_comm.h"
#include "app/context/recorders/ctx_mgr.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

void tell_consoles(uint32_t message, const IpcSvrItem& recorder) {
    const int32_t number = GetIpcComm()->AddCommItem(recorder);
    if (number != IpcComm::kNoItem) post_message(HWND_BROADCAST, message, GetZnAppId(), number);
}

std::unique_ptr<IpcSvrItem> item_of_other_console(Param sender, Param item) {
    if (!GetCtxMgr() || IsZnAppId(sender)) return nullptr;
    return GetIpcComm()->GetCommItem(static_cast<int32_t>(item));
}

}  // namespace

void announce_connection(const AppCtx& context) {
    if (context.IsBackupFolder()) return;
    IpcSvrItem item;
    item.SetAddr(context.GetAddr(), context.GetPort());
    tell_consoles(g_uConnectMsg, item);
}

void follow_connection(Param sender, Param item) {
    if (const auto recorder = item_of_other_console(sender, item)) {
        GetCtxMgr()->ConnectSvrListMgr(recorder->GetAddr(), recorder->GetPort(), 1);
    }
}

void follow_disconnection(Param sender, Param item) {
    const auto recorder = item_of_other_console(sender, item);
    if (!recorder) return;
    const ipkey key(recorder->GetIpv4(), recorder->GetPort());
    GetCtxMgr()->StopAllMds(key);
    if (GetCtxMgr()) GetCtxMgr()->RemCtx(key);
}

void sweep_lost_recorder() {
    if (!GetCtxMgr()) return;
    for (const auto& [key, context] : GetCtxMgr()->GetCtxMap()) {
        if (context->GetSession()->IsConnected()) continue;
        IpcSvrItem item;
        item.SetAddr(key.address(), key.port());
        if (!context->IsBackupFolder()) tell_consoles(g_uDisconnectMsg, item);
        GetCtxMgr()->RemCtx(key);
        return;
    }
}

bool apply_net_change(const ipkey& key, const PKB_NET_INFO_CHG_ASK& change) {
    AppCtx* const context = GetCtxMgr() ? GetCtxMgr()->GetCtx(key) : nullptr;
    if (!context) return false;
    if (change.kind == kNetPortChanged) return GetCtxMgr()->SetCtxPort(key, change.new_value);
    if (change.kind != kNetPasswordChanged) return false;
    const auto password = decipher_password(change.new_password);
    if (!password) return false;
    context->SetPwd(password->c_str());
    return true;
}

}  // namespace zn
