#include "app/panels/status/app_sts.h"

#include "services/identity/app_id.h"

namespace zn {

int AppSts::IsLogined() const {
    return logged_in_ || IsZnPrj(kProjectPremium) || IsZnPrj(kProjectCms);
}

void AppSts::SetIRec(int camera, int on) {
    if (camera < 0 || camera >= 64) return;
    const uint64_t bit = uint64_t{1} << camera;
    instant_recordings_ = on ? instant_recordings_ | bit : instant_recordings_ & ~bit;
}

AppSts* GetAppSts() {
    static AppSts status;
    return &status;
}

}  // namespace zn
