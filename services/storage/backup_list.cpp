#include "services/storage/backup_list.h"

#include "common/files/fs.h"
#include "platform/machine/secrets.h"
#include "platform/text/format.h"
#include "services/storage/backup_list_lock.h"
#include "services/storage/xml_values.h"

namespace zn {
namespace {

constexpr char16_t kJobs[] = u"proj\\znbak\\svrlist", kJob[] = u"svr";

std::u16string path_of_job(int index) { return platform::format(u"%s\\%s#%d", kJobs, kJob, index); }

// Every attribute of a job's element, except the passwords.
template <class Job, class Visit>
void visit_values(Job& job, const Visit& visit) {
    visit(u"svrname", job.svrname);
    visit(u"starttime", job.starttime);
    visit(u"endtime", job.endtime);
    visit(u"ipv4", job.ipv4);
    visit(u"port", job.port);
    visit(u"id", job.id);
    visit(u"cambit", job.cambit);
    visit(u"device", job.device);
    visit(u"backuptype", job.backuptype);
    visit(u"evtmask", job.evtmask);
    visit(u"avicps", job.avicps);
    visit(u"quality", job.quality);
    visit(u"audio", job.audio);
    visit(u"watermark", job.watermark);
    visit(u"watermarkosd", job.watermarkosd);
    visit(u"frameinfoosd", job.frameinfoosd);
    visit(u"backupsize", job.backupsize);
    visit(u"storagetype", job.storagetype);
    visit(u"driver", job.driver);
    visit(u"path", job.path);
    visit(u"orderer", job.orderer);
    visit(u"number", job.number);
    visit(u"begun", job.begun);
    visit(u"folder", job.folder);
    visit(u"failure", job.failure);
    visit(u"remark", job.remark);
    visit(u"entry", job.entry);
    visit(u"due", job.due);
}

template <class Job, class Visit>
void visit_secrets(Job& job, const Visit& visit) {
    visit(u"pwd", job.pwd);
    visit(u"ordererpwd", job.orderer_password);
}

bool write_job(XmlHandle list, int index, const ListedBackup& job) {
    const std::u16string path = path_of_job(index);
    bool is_protected = true;
    visit_secrets(job, [&](const char16_t* name, const std::u16string& secret) {
        const std::optional<std::u16string> value = platform::protect_secret(secret);
        is_protected &= value.has_value();
        set_value(list, path.c_str(), name, value.value_or(u""));
    });
    if (!is_protected) return false;
    visit_values(job, [&](const char16_t* name, const auto& value) {
        set_value(list, path.c_str(), name, value);
    });
    return true;
}

ListedBackup read_job(XmlHandle list, int index) {
    const std::u16string path = path_of_job(index);
    ListedBackup job;
    visit_values(job, [&](const char16_t* name, auto& value) {
        get_value(list, path.c_str(), name, value);
    });
    visit_secrets(job, [&](const char16_t* name, std::u16string& secret) {
        get_value(list, path.c_str(), name, secret);
        secret = platform::reveal_secret(secret).value_or(secret);  // older lists have it readable
    });
    return job;
}

int count_jobs(XmlHandle list) { return std::max(xml_get_child_cnt(list, kJobs, kJob), 0); }

bool append_job(XmlHandle list, const ListedBackup& job) {
    if (xml_get_child_cnt(list, u"proj") <= 0) {
        set_value(list, u"proj", u"name", std::u16string(u"zn"));
        set_value(list, u"proj", u"company", std::u16string(u"tessaro"));
        set_value(list, u"proj\\znbak", u"version", std::u16string(u"1.00"));
    }
    return write_job(list, count_jobs(list), job);
}

// Deletes an empty file: it is no list, and would prevent a new one. It may have a byte-order mark.
void remove_empty_file() {
    const std::u16string path = backup_list_path();
    ffdata found;
    const Param search = fs_find_first(path.c_str(), &found);
    if (!search) return;
    fs_find_close(search);
    if (found.size <= sizeof(char16_t)) fs_del_file(path.c_str());
}

// Saves the list, then deletes its file if the list is empty. Saves even an empty list first,
// because a damaged file may have held more jobs: xml_save keeps a copy of such a file, or fails.
bool save_list(XmlHandle list) {
    return xml_save(list) == kXmlDone &&
           (count_jobs(list) > 0 || fs_del_file(backup_list_path().c_str()));
}

}  // namespace

bool add_to_backup_list(const ListedBackup& job) {
    const BackupListLock lock;
    if (!lock) return false;
    remove_empty_file();
    const XmlHandle list = xml_open(backup_list_path().c_str(), 1);
    if (!list) return false;
    const bool saved = append_job(list, job) && xml_save(list) == kXmlDone;
    xml_close(list);
    return saved;
}

bool edit_backup_list(const std::function<ListedJob(ListedBackup& job)>& look) {
    const BackupListLock lock;
    if (!lock) return false;
    remove_empty_file();
    if (!fs_is_exist(backup_list_path().c_str())) return true;
    const XmlHandle list = xml_open(backup_list_path().c_str(), 0);
    if (!list) return false;
    bool done = true, changed = false;
    for (int index = 0; index < count_jobs(list);) {
        ListedBackup job = read_job(list, index);
        const ListedJob fate = look(job);
        changed |= fate != ListedJob::kKept;
        if (fate == ListedJob::kChanged) done &= write_job(list, index, job);
        if (fate == ListedJob::kRemoved) {
            xml_remove_child(list, kJobs, index);
        } else {
            ++index;
        }
    }
    done = done && (!changed || save_list(list));
    xml_close(list);
    return done;
}

}  // namespace zn
