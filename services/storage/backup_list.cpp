#include "services/storage/backup_list.h"

#include "common/xml/key_path.h"
#include "platform/machine/secrets.h"
#include "platform/text/format.h"
#include "services/storage/backup_list_lock.h"

namespace zn {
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

}  // namespace

bool add_to_backup_list(PKB_REMOTE_BACKUP_REQ job) {
    const std::optional<std::u16string> password = platform::protect_secret(job.pwd);
    if (!password) return false;
    job.pwd = *password;
    const BackupListLock lock;
    const XmlHandle list = lock ? xml_open(backup_list_path().c_str(), 1) : 0;
    if (!list) return false;
    write_job(list, job);
    const bool saved = xml_save(list) == kXmlDone;
    xml_close(list);
    return saved;
}

}  // namespace zn
