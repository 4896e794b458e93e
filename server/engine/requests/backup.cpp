// Backups are made by a backup console, on this PC or another: the recorder hands the job on.
#include <algorithm>

#include "common/files/fs.h"
#include "common/text/address_text.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "platform/text/format.h"
#include "platform/windows/message.h"
#include "server/engine/network/handler.h"
#include "server/engine/requests/handlers.h"
#include "services/identity/messages.h"
#include "services/storage/backup_list.h"
#include "services/storage/stg_device.h"

namespace zn::requests {
namespace {

PKB_DEV_INFO_RSP offered_devices(DvrSvrCtx& ctx) {
    StgDevice& devices = ctx.backup_devices();
    devices.GetDeviceCount() > 0 ? devices.FindRemovableDevice() : devices.FindDevice(DT_FIXED);
    PKB_DEV_INFO_RSP offered;
    for (const tagDeviceInfo& device : devices.devices()) {
        const std::u16string schema = platform::format(u"%c:\\ZNB\\dbschema.dat", device.letter);
        if (device.name.empty() || fs_is_exist(schema.c_str())) continue;
        offered.devices.push_back(
            {device.type, static_cast<uint32_t>(device.recorder), device.letter, device.name});
    }
    return offered;
}

// The backup console writes as this PC's owner. Another PC may choose among the drives that it is
// offered, and not the programs' folder.
bool has_fit_target(DvrSvrCtx& ctx, const PKB_REMOTE_BACKUP_REQ& job) {
    if (job.storagetype == DT_CDRW || job.storagetype == DT_DVDRW) return true;  // has no folder
    const std::u16string folder = platform::full_path(job.path);
    const std::u16string programs = platform::full_path(u".");
    const bool is_absolute = job.path.size() >= 3 && job.path.compare(1, 2, u":\\") == 0;
    if (!is_absolute || folder.empty()) return false;
    const std::u16string begin = (folder + u'\\').substr(0, programs.size() + 1);
    return ZnStringW(begin.c_str()).compare_nocase((programs + u'\\').c_str()) != 0 &&
           std::ranges::count(offered_devices(ctx).devices, platform::drive_letter(folder[0]),
                              &PKB_DEV_INFO_RSP::Device::letter);
}

// "This PC", as a console on another one says it, is that other one.
bool is_loopback(const std::u16string& address) {
    uint32_t ipv4 = 0;
    return address == u"localhost" || (addrtoipv4(address.c_str(), ipv4) && ipv4 >> 24 == 127);
}

}  // namespace

bool get_backup_devices(Request& request) { return request.Answer(offered_devices(request.ctx)); }

// The job means nothing to the recorder.
bool start_backup_elsewhere(Request& request, const PKB_START_BACKUP_REQ& body) {
    request.handler.SendBakInfo(body.address, body.job, request.client);
    return request.Answer();
}

bool start_backup_here(Request& request, const PKB_REMOTE_BACKUP_REQ& body) {
    if (body.starttime == 0 || body.endtime == 0) return request.Answer(kResultFailed);
    PKB_REMOTE_BACKUP_REQ job = body;
    if (!request.client.is_local()) {
        if (!has_fit_target(request.ctx, job)) return request.Answer(kResultFailed);
        if (is_loopback(job.ipv4)) job.ipv4 = request.client.address_text();
        // Both become part of a folder's name.
        for (std::u16string* const name : {&job.svrname, &job.ipv4}) {
            std::ranges::replace_if(
                *name, [](char16_t c) { return c == '\\' || c == '/'; }, u'_');
        }
    }
    job.cambit &= request.access.Cameras(kShsBackup);
    if (!add_to_backup_list({job})) return request.Answer(kResultFailed);
    platform::post_message(platform::HWND_BROADCAST, g_uChkBakupConsoleMsg, 0, 0);
    return request.Answer();
}

}  // namespace zn::requests
