// Backups are made by a backup console, on this PC or another: the recorder hands the job on.
#include "common/files/fs.h"
#include "platform/text/format.h"
#include "platform/windows/message.h"
#include "server/engine/network/handler.h"
#include "server/engine/requests/handlers.h"
#include "services/identity/messages.h"
#include "services/storage/backup_list.h"
#include "services/storage/stg_device.h"

namespace zn::requests {

bool get_backup_devices(Request& request) {
    StgDevice& devices = request.ctx.backup_devices();
    devices.GetDeviceCount() > 0 ? devices.FindRemovableDevice() : devices.FindDevice(DT_FIXED);
    PKB_DEV_INFO_RSP answer;
    for (const tagDeviceInfo& device : devices.devices()) {
        const std::u16string schema = platform::format(u"%c:\\ZNB\\dbschema.dat", device.letter);
        if (device.name.empty() || fs_is_exist(schema.c_str())) continue;
        answer.devices.push_back(
            {device.type, static_cast<uint32_t>(device.recorder), device.letter, device.name});
    }
    return request.Answer(answer);
}

// The job means nothing to the recorder. The other PC may fetch what this peer could back up
// himself.
bool start_backup_elsewhere(Request& request, const PKB_START_BACKUP_REQ& body) {
    request.handler.SendBakInfo(body.address, body.job, request.access.Cameras(kShsBackup));
    return request.Answer();
}

bool start_backup_here(Request& request, const PKB_REMOTE_BACKUP_REQ& body) {
    if (body.starttime == 0 || body.endtime == 0) return request.Answer(kResultFailed);
    PKB_REMOTE_BACKUP_REQ job = body;
    job.cambit &= request.access.Cameras(kShsBackup);
    if (!add_to_backup_list(job)) return request.Answer(kResultFailed);
    platform::post_message(platform::HWND_BROADCAST, g_uChkBakupConsoleMsg, 0, 0);
    return request.Answer();
}

}  // namespace zn::requests
