#include "services/storage/backup_list_lock.h"

#include "common/program/module_path.h"
#include "common/sync/objects.h"

namespace zn {
namespace {

constexpr int64_t kPatienceMs = 5000;

}  // namespace

std::u16string backup_list_path() {
    ZnStringW folder;
    GetModuleDir(folder);
    return folder.str() + u"\\baklist.xml";
}

BackupListLock::BackupListLock()
    : mutex_(mtx_create(u"baklist.xml")), held_(mutex_ && evt_timewait(mutex_, kPatienceMs)) {}

BackupListLock::~BackupListLock() {
    if (held_) mtx_unlock(mutex_);
    if (mutex_) mtx_destroy(mutex_);
}

}  // namespace zn
