#include "app/context/lists/backup_job.h"

#include "app/context/recorders/ctx_mgr.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"
#include "services/storage/backup_list.h"

namespace zn {
namespace {

AppCtx* context_of(const ipkey& key) { return GetCtxMgr() ? GetCtxMgr()->GetCtx(key) : nullptr; }

}  // namespace

void Bak::SetServerItem(int index, const ipkey& key, const char16_t* name) {
    servers_[index] = {key, name ? name : u""};
}

const PKB_DEV_INFO_RSP* Bak::GetDeviceInfo(const ipkey& key) const {
    return devices_.contains(key) ? &devices_.at(key) : nullptr;
}

int Bak::IsRspDevice() const {
    return std::ranges::all_of(servers_, [this](const auto& server) {
        const AppCtx* const context = context_of(server.second.key);
        return IsDeviceExist(server.second.key) || !context ||
               !context->GetSession()->IsType(kSessionRecorder);
    });
}

void Bak::DropSilentServers() {
    std::erase_if(servers_,
                  [this](const auto& server) { return !IsDeviceExist(server.second.key); });
}

void Bak::Release() {
    servers_.clear();
    devices_.clear();
}

int Bak::UpdateBakupList(int remote, tagInstBakupItem job, const ipkey& target) const {
    const AppCtx* const recorder = context_of(key_);
    if (!recorder) return 0;
    job.svrname = recorder->GetSvrName();
    job.ipv4 = recorder->GetAddr();
    job.port = recorder->GetPort();
    job.id = recorder->GetId();
    job.pwd = recorder->GetPwd();
    if (remote)
        return context_of(target) && context_of(target)->GetSession()->StartRemoteBackup(job);
    if (!add_to_backup_list({job})) return 0;
    post_message(HWND_BROADCAST, g_uStartBackupMsg, GetZnAppId(kAppBackup), 0);
    return 1;
}

}  // namespace zn
