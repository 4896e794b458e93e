#include "services/storage/backup_list_lock.h"

#include "common/sync/objects.h"
#include "platform/files/root.h"

namespace zn {
namespace {

constexpr int64_t kPatienceMs = 5000;

}  // namespace

std::u16string backup_list_path() {
    return platform::kProgramFolder + std::u16string(u"\\baklist.xml");
}

BackupListLock::BackupListLock()
    : mutex_(mtx_create(u"baklist.xml")), held_(mutex_ && evt_timewait(mutex_, kPatienceMs)) {}

BackupListLock::~BackupListLock() {
    if (held_) mtx_unlock(mutex_);
    if (mutex_) mtx_destroy(mutex_);
}

}  // namespace zn
