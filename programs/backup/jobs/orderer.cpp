#include "programs/backup/jobs/orderer.h"

#include "common/accounts/account.h"
#include "common/accounts/rights.h"
#include "platform/files/root.h"

namespace zn {

bool may_still_order(const ListedBackup& job) {
    if (job.orderer.empty()) return true;
    const char16_t* const user = job.orderer.c_str();
    const char16_t* const password = job.orderer_password.c_str();
    Account accounts;
    if (!accounts.Load((std::u16string(platform::kProgramFolder) + u"\\setup").c_str()))
        return false;
    // A user who may log in only at certain hours has ordered the backup during these hours. The
    // backup may run at other hours, too.
    if (!accounts.StillGetsIn(user, password) &&
        accounts.UserCheckPwd(user, password) != Account::kOutsideHours)
        return false;
    Bitmask256 rights(0);
    accounts.GetUsrPermission(user, rights);
    uint64_t cameras = 0;
    for (int16_t right = PMS_CAM1; right <= PMS_CAM32; ++right) {
        if (rights.GetBit(right)) cameras |= uint64_t{1} << (right - PMS_CAM1);
    }
    return (rights.GetBit(PMS_WATCH_BACKUP) || rights.GetBit(PMS_PLB_BACKUP)) &&
           !(job.cambit & ~cameras);
}

}  // namespace zn
