#include "server/engine/network/peers/access.h"

#include <algorithm>

#include "config/records/cameras.h"
#include "server/engine/context/context.h"
#include "server/engine/context/server_accounts.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/network/peers/client.h"
#include "server/engine/network/peers/client_list.h"
#include "services/packets/codes.h"

namespace zn {
namespace {

bool is_enabled(const Account& accounts, const std::u16string& user) {
    const ZNUSER* const record = accounts.GetUser(user.c_str());
    return record && record->enabled;
}

Bitmask256 rights_of(const Account& accounts, const std::u16string& user) {
    Bitmask256 rights(0);
    if (is_enabled(accounts, user)) accounts.GetUsrPermission(user.c_str(), rights);
    return rights;
}

}  // namespace

uint32_t covert_cameras(DvrSvrCtx& ctx) {
    const auto record = ctx.settings().Get<cfgSET_CAMERA>();
    uint32_t covert = 0;
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (record->items.get(camera).bCovert) covert |= 1u << camera;
    }
    return covert;
}

// Under the accounts' lock, so that of two calls the one with the newer facts is the last.
void apply_rights(DvrSvrCtx& ctx, ZnClient& client) {
    const auto accounts = ctx.accounts().Lock();
    const std::u16string proven = client.login().proven;
    if (!client.is_local() && !proven.empty() && !is_enabled(*accounts, proven)) client.End();
    const Access access = Access::Of(ctx, client);
    client.ask_flags = client.asked & access.AskFlags();
    ctx.clients().SetVisible(client, access.MayOpen(kShsLive) ? access.Cameras(kShsLive) : 0);
}

void apply_rights(DvrSvrCtx& ctx) {
    for (const auto& client : ctx.clients().All()) apply_rights(ctx, *client);
}

Access Access::Of(DvrSvrCtx& ctx, const ZnClient& client) {
    return client.is_local() ? Access(ctx, Bitmask256(1)) : Of(ctx, client.login());
}

Access Access::Of(DvrSvrCtx& ctx, const PeerLogin& login) {
    const auto accounts = ctx.accounts().Lock();
    return Access(ctx, rights_of(*accounts, login.user) & rights_of(*accounts, login.proven));
}

uint32_t Access::AskFlags() const { return Has(PMS_WATCH_LOGIN) ? ~0u : ~uint32_t{kAskLog}; }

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
