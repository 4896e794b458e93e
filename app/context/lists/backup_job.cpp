#include "app/context/lists/backup_job.h"

#include "app/context/recorders/ctx_mgr.h"
#include "services/identity/app_id.h"
#include "services/identity/messages.h"
#include "services/storage/backup_list.h"

namespace zn {
namespace {

AppCtx* context_of(const ipkey& key) { return GetCtxMgr() ? GetCtxMgr()->GetCtx(key) : nullptr; }

PKB_REMOTE_BACKUP_REQ job_for(const AppCtx& recorder, const tagInstBakupItem& item) {
    PKB_REMOTE_BACKUP_REQ job;
    job.svrname = recorder.GetSvrName();
    job.ipv4 = recorder.GetAddr();
    job.port = recorder.GetPort();
    job.id = recorder.GetId();
    job.pwd = recorder.GetPwd();
    job.starttime = item.from;
    job.endtime = item.to;
    job.cambit = item.cameras;
    job.device = item.device;
    job.backuptype = item.backup_type;
    job.evtmask = item.event_mask;
    job.avicps = item.avi_codec;
    job.quality = item.quality;
    job.audio = item.audio;
    job.watermark = item.watermark;
    job.watermarkosd = item.watermark_osd;
    job.frameinfoosd = item.frame_info_osd;
    job.backupsize = item.size;
    job.storagetype = item.media_type;
    job.driver = item.device_name;
    job.path = item.path;
    return job;
}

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

int Bak::UpdateBakupList(int remote, const tagInstBakupItem& item, const ipkey& target) const {
    const AppCtx* const recorder = context_of(key_);
    if (!recorder) return 0;
    const PKB_REMOTE_BACKUP_REQ job = job_for(*recorder, item);
    if (remote)
        return context_of(target) && context_of(target)->GetSession()->StartRemoteBackup(job);
    if (!add_to_backup_list({job})) return 0;
    post_message(HWND_BROADCAST, g_uStartBackupMsg, GetZnAppId(kAppBackup), 0);
    return 1;
}

}  // namespace zn
