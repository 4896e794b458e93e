// What a peer may do at this moment. A local program (ZnClient::is_local) may do everything, and
// any other peer what it was let in for.
//
// A login, or a passport (the id that a peer shows to open a media connection), is given once and
// used for long. So the recorder keeps with each the reason why it was given: a user has logged in
// (PeerLogin), or the recorder has called an emergency monitor (CalledMonitor). Access::Of is the
// one place that judges reasons, by the accounts and settings as they are now. It is asked anew for
// each request and each step of a stream, and apply_rights asks it for peers that only listen. So a
// change holds at once, for all.
#pragma once

#include <array>
#include <string>

#include "common/accounts/rights.h"
#include "media/core/model/media.h"
#include "services/packets/codes.h"

namespace zn {

class DvrSvrCtx;
class ZnClient;
struct PeerLogin;

// An entry of the emergency monitors, as the settings name it.
struct CalledMonitor {
    std::u16string host;
    uint32_t port = 0;
    bool operator==(const CalledMonitor&) const = default;
};

// Rights of which one is enough. When the list is empty, a login is enough.
using AnyRight = std::array<int16_t, 6>;

constexpr AnyRight kLoggedIn = {};
constexpr AnyRight kMayBackUp = {PMS_WATCH_BACKUP, PMS_PLB_BACKUP, PMS_SET_BACKUP};

uint32_t covert_cameras(DvrSvrCtx& ctx);

// Whether the settings let programs of that kind log in.
PacketResult admission_of_program(DvrSvrCtx& ctx, const PeerLogin& login);

// Notes in a connection what it may be told unasked, and ends it when its control login no longer
// holds. The second form does it for all, and withdraws the passports whose reason is gone. It is
// called after each change, and twice a second, because some reasons end by the clock.
void apply_rights(DvrSvrCtx& ctx, ZnClient& client);
void apply_rights(DvrSvrCtx& ctx);

class Access {
 public:
    static Access Of(DvrSvrCtx& ctx, const ZnClient& client);
    // A user can switch to the guest's account. Then he has only the rights that both he and the
    // guest have.
    static Access Of(DvrSvrCtx& ctx, const PeerLogin& login);
    // For a login from another PC. The settings may shut those out.
    static Access OfRemote(DvrSvrCtx& ctx, const PeerLogin& login);
    // A called monitor gets only live pictures and sound, and none of covert cameras.
    static Access Of(DvrSvrCtx& ctx, const CalledMonitor& monitor);

    // Whether the reason holds. Somebody without any right may still be logged in.
    bool is_invited() const { return invited_; }
    // The same access with every right, for a program whose rights are not checked.
    Access WithEveryRight() const { return {ctx_, invited_, Bitmask256(invited_)}; }
    const Bitmask256& rights() const { return rights_; }
    bool Has(int16_t right) const { return rights_.GetBit(right); }
    bool HasAny(const AnyRight& rights) const;

    uint32_t AskFlags() const;

    // A bit for each of the user's cameras.
    uint32_t Cameras() const;
    bool HasCamera(int32_t camera) const;

    // For media sessions. Their cameras are without the covert ones that the user may not see.
    bool MayOpen(shstype kind) const;
    uint32_t Cameras(shstype kind) const;

 private:
    Access(DvrSvrCtx& ctx, bool invited, const Bitmask256& rights)
        : ctx_(ctx), invited_(invited), rights_(rights) {}

    DvrSvrCtx& ctx_;
    bool invited_;
    Bitmask256 rights_;
};

}  // namespace zn
