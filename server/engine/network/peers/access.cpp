/*
 * Turns the reason why a peer was let in into an Access: whether the reason still holds, and with
 * which rights. A local program passes at once; a remote login must pass the network setting, the
 * accounts and the admission of its program. apply_rights then stores the outcome in the
 * connection as plain masks, which the pushing threads read without the accounts' lock.
 */
#include "server/engine/network/peers/access.h"

#include <algorithm>

#include "config/records/cameras.h"
#include "config/records/network.h"
#include "server/engine/context/context.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/server_accounts.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/network/handler.h"
#include "server/engine/network/peers/client.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/network/peers/passports.h"
#include "services/identity/app_id.h"

namespace zn {
namespace {

bool is_enabled(const Account& accounts, const std::u16string& user) {
    const ZNUSER* const record = accounts.GetUser(user.c_str());
    return record && record->enabled;
}

// An unknown or disabled user gets an empty set, not an error.
Bitmask256 rights_of(const Account& accounts, const std::u16string& user) {
    Bitmask256 rights(0);
    if (is_enabled(accounts, user)) accounts.GetUsrPermission(user.c_str(), rights);
    return rights;
}

}  // namespace

// Bit n stands for camera n, counted from 0: when cameras 0 and 3 are covert, the result is 9.
uint32_t covert_cameras(DvrSvrCtx& ctx) {
    const auto record = ctx.settings().Get<cfgSET_CAMERA>();
    uint32_t covert = 0;
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (record->items.get(camera).bCovert) covert |= 1u << camera;
    }
    return covert;
}

PacketResult admission_of_program(DvrSvrCtx& ctx, const PeerLogin& login) {
    const auto network = ctx.settings().Get<cfgSET_NETINFO>();
    // For this application the web setting alone decides; the project is looked at only for the
    // others.
    if (login.application == kAppWebWatch)
        return network->bAllowWebDVR ? kResultOk : kResultWebRefused;
    return login.project != kProjectCms || network->bAllowCMS ? kResultOk : kResultCmsRefused;
}

// Holds the accounts' lock, so that when two threads call this, the newer rights are applied last.
void apply_rights(DvrSvrCtx& ctx, ZnClient& client) {
    // Access::Of takes this lock again on the same thread, so it must allow that. SetVisible takes
    // the client list's lock inside it, so nobody may ask for the accounts while holding that one.
    const auto accounts = ctx.accounts().Lock();
    const Access access = Access::Of(ctx, client);
    // An empty `proven` means that no login has come yet. Such a connection must stay, or it could
    // never log in.
    if (!access.is_invited() && !client.login().proven.empty()) client.End();
    // Disconnects a console that has adjusted pictures and may no longer do so, because that also
    // takes back the picture settings that it has only tried out.
    if (client.adjusts && !access.Has(PMS_SET_CAM)) client.End();
    // Must come before SetVisible, which looks at ask_flags to decide whether the console is told
    // about cameras that it newly sees.
    client.ask_flags = client.asked & access.AskFlags();
    ctx.clients().SetVisible(client, access.MayOpen(kShsLive) ? access.Cameras(kShsLive) : 0);
}

void apply_rights(DvrSvrCtx& ctx) {
    // All returns a copy, so the list is not locked while the accounts are.
    for (const auto& client : ctx.clients().All()) apply_rights(ctx, *client);
    if (ctx.GetSvrHandler()) ctx.GetSvrHandler()->passports().WithdrawUninvited();
}

// Reads the login only under the accounts' lock: when a user changes his password, his login gets
// the new one before that lock is released.
Access Access::Of(DvrSvrCtx& ctx, const ZnClient& client) {
    if (client.is_local()) return Access(ctx, true, Bitmask256(1));
    const auto accounts = ctx.accounts().Lock();
    return OfRemote(ctx, client.login());
}

Access Access::OfRemote(DvrSvrCtx& ctx, const PeerLogin& login) {
    const bool is_closed = ctx.network().connect_type == 0;
    return is_closed ? Access(ctx, false, Bitmask256(0)) : Of(ctx, login);
}

Access Access::Of(DvrSvrCtx& ctx, const PeerLogin& login) {
    const auto accounts = ctx.accounts().Lock();
    if (!accounts->StillGetsIn(login.proven.c_str(), login.password.c_str()) ||
        admission_of_program(ctx, login) != kResultOk)
        return Access(ctx, false, Bitmask256(0));
    // With both names the same, this changes nothing. If the user has cameras 1 to 8 and the guest
    // 5 to 16, he is left with 5 to 8.
    return Access(ctx, true, rights_of(*accounts, login.user) & rights_of(*accounts, login.proven));
}

Access Access::Of(DvrSvrCtx& ctx, const CalledMonitor& monitor) {
    const auto monitors = ctx.settings().Get<cfgSET_EMG_MONITOR>();
    // Host and port must both match, so a monitor loses its access once its entry is changed or
    // removed.
    const bool is_named = std::ranges::any_of(monitors->items, [&](const auto& entry) {
        return entry.szEmgcAddr == monitor.host.c_str() && entry.uEmgcPort == monitor.port;
    });
    Bitmask256 rights(0);
    if (!is_named) return Access(ctx, false, rights);
    // This right opens live sessions in MayOpen. The covert right stays unset, so
    // Cameras(kShsLive) leaves covert cameras out.
    rights.SetBit(PMS_WATCH_LOGIN, 1);
    for (int camera = 0; camera < kMostCameras; ++camera) rights.SetBit(PMS_CAM1 + camera, 1);
    return Access(ctx, true, rights);
}

// News of the log needs the right with which the log can be searched.
uint32_t Access::AskFlags() const { return Has(PMS_SET_SYSSET) ? ~0u : ~uint32_t{kAskLog}; }

bool Access::HasAny(const AnyRight& rights) const {
    if (!invited_) return false;
    // Places of the array that are not filled hold 0 and are skipped; otherwise bit 0 would be
    // tested as if it were a listed right.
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
    // The cameras' rights follow each other from PMS_CAM1. Without the range check, another number
    // would read the bit of some unrelated right.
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
    // Kinds other than live go by the playback right. With cameras 0b1111 and camera 2 covert, a
    // user without that right gets 0b1011.
    const bool sees_covert = Has(kind == kShsLive ? PMS_WATCH_COVERT : PMS_PLB_COVERT);
    return sees_covert ? Cameras() : Cameras() & ~covert_cameras(ctx_);
}

}  // namespace zn
