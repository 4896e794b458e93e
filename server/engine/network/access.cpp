#include "server/engine/network/access.h"

#include <algorithm>

#include "config/records/cameras.h"
#include "server/engine/context/context.h"
#include "server/engine/context/server_accounts.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/network/client.h"

namespace zn {

uint32_t covert_cameras(DvrSvrCtx& ctx) {
    const auto record = ctx.settings().Get<cfgSET_CAMERA>();
    uint32_t covert = 0;
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (record->items.get(camera).bCovert) covert |= 1u << camera;
    }
    return covert;
}

Access Access::Of(DvrSvrCtx& ctx, const ZnClient& client) {
    return client.is_local() ? Access(ctx, Bitmask256(1)) : OfUser(ctx, client.user());
}

Access Access::OfUser(DvrSvrCtx& ctx, const std::u16string& user) {
    Bitmask256 rights;
    if (ctx.accounts().Lock()->GetUsrPermission(user.c_str(), rights) != 1) rights.SetAll(0);
    return Access(ctx, rights);
}

bool Access::HasAny(const AnyRight& rights) const {
    return rights == kLoggedIn ||
           std::ranges::any_of(rights, [&](int16_t right) { return right && Has(right); });
}

uint32_t Access::Cameras() const {
    uint32_t cameras = 0;
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (HasCamera(camera)) cameras |= 1u << camera;
    }
    return cameras;
}

bool Access::HasCamera(int32_t camera) const {
    return camera >= 0 && camera < kMostCameras && Has(static_cast<int16_t>(PMS_CAM1 + camera));
}

bool Access::MayOpen(shstype kind) const {
    switch (kind) {
        case kShsLive:
            return HasAny({PMS_WATCH_LOGIN, PMS_SET_LOGIN});
        case kShsQuery:
            return HasAny({PMS_WATCH_PLB, PMS_PLB_LOGIN});
        case kShsBackup:
            return HasAny(kMayBackUp);
        case kShsAdvQuery:
            return Has(PMS_PLB_LOGIN);
        default:
            return false;
    }
}

uint32_t Access::Cameras(shstype kind) const {
    const bool sees_covert = Has(kind == kShsLive ? PMS_WATCH_COVERT : PMS_PLB_COVERT);
    return sees_covert ? Cameras() : Cameras() & ~covert_cameras(ctx_);
}

}  // namespace zn
