// Backups are made by a backup console, on this PC or another: the recorder hands the job on.
#include "common/files/fs.h"
#include "common/xml/key_path.h"
#include "platform/machine/secrets.h"
#include "platform/text/format.h"
#include "platform/windows/message.h"
#include "server/engine/network/handler.h"
#include "server/engine/requests/handlers.h"
#include "services/identity/messages.h"
#include "services/storage/backup_list_lock.h"
#include "services/storage/stg_device.h"

namespace zn::requests {
namespace {

constexpr char16_t kJobs[] = u"proj\\znbak\\svrlist";

// Writes the attributes of one element.
struct Element {
    XmlHandle list;
    std::u16string path;

    void Set(const char16_t* name, const std::u16string& value) const {
        xml_set_tstring(list, path.c_str(), name, &value, 1);
    }
    void Set(const char16_t* name, int32_t value) const {
        xml_set_int32(list, path.c_str(), name, &value, 1);
    }
    void Set(const char16_t* name, uint32_t value) const {
        xml_set_uint32(list, path.c_str(), name, &value, 1);
    }
    void Set(const char16_t* name, int64_t value) const {
        xml_set_int64(list, path.c_str(), name, &value, 1);
    }
    void Set(const char16_t* name, uint64_t value) const {
        xml_set_uint64(list, path.c_str(), name, &value, 1);
    }
};

void write_job(XmlHandle list, const PKB_REMOTE_BACKUP_REQ& job) {
    if (xml_get_child_cnt(list, u"proj") <= 0) {
        Element{list, u"proj"}.Set(u"name", u"zn");
        Element{list, u"proj"}.Set(u"company", u"tessaro");
        Element{list, u"proj\\znbak"}.Set(u"version", u"1.00");
    }
    const Element entry{list,
                        platform::format(u"%s\\svr#%u", kJobs,
                                         std::max(xml_get_child_cnt(list, kJobs, u"svr"), 0))};
    entry.Set(u"svrname", job.svrname);
    entry.Set(u"starttime", job.starttime);
    entry.Set(u"endtime", job.endtime);
    entry.Set(u"ipv4", job.ipv4);
    entry.Set(u"port", job.port);
    entry.Set(u"id", job.id);
    entry.Set(u"pwd", job.pwd);
    entry.Set(u"cambit", job.cambit);
    entry.Set(u"device", job.device);
    entry.Set(u"backuptype", job.backuptype);
    entry.Set(u"evtmask", job.evtmask);
    entry.Set(u"avicps", job.avicps);
    entry.Set(u"quality", job.quality);
    entry.Set(u"audio", job.audio);
    entry.Set(u"watermark", job.watermark);
    entry.Set(u"watermarkosd", job.watermarkosd);
    entry.Set(u"frameinfoosd", job.frameinfoosd);
    entry.Set(u"backupsize", job.backupsize);
    entry.Set(u"storagetype", job.storagetype);
    entry.Set(u"driver", job.driver);
    entry.Set(u"path", job.path);
}

bool add_to_backup_list(const PKB_REMOTE_BACKUP_REQ& job) {
    const BackupListLock lock;
    const XmlHandle list = lock ? xml_open(backup_list_path().c_str(), 1) : 0;
    if (!list) return false;
    write_job(list, job);
    const bool saved = xml_save(list) == kXmlDone;
    xml_close(list);
    return saved;
}

}  // namespace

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
    const std::optional<std::u16string> password = platform::protect_secret(body.pwd);
    if (body.starttime == 0 || body.endtime == 0 || !password) return request.Answer(kResultFailed);
    PKB_REMOTE_BACKUP_REQ job = body;
    job.pwd = *password;
    job.cambit &= request.access.Cameras(kShsBackup);
    if (!add_to_backup_list(job)) return request.Answer(kResultFailed);
    platform::post_message(platform::HWND_BROADCAST, g_uChkBakupConsoleMsg, 0, 0);
    return request.Answer();
}

}  // namespace zn::requests
