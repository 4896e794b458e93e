// What a peer may do at this moment: everything for a local one, else what the accounts give its
// user. It is asked anew for each request and each step of a stream, so a change holds at once.
#pragma once

#include <array>

#include "common/accounts/rights.h"
#include "media/core/model/media.h"

namespace zn {

class DvrSvrCtx;
class ZnClient;
struct PeerLogin;

// Rights of which one is enough. With none, being logged in is.
using AnyRight = std::array<int16_t, 6>;

constexpr AnyRight kLoggedIn = {};
constexpr AnyRight kMayBackUp = {PMS_WATCH_BACKUP, PMS_PLB_BACKUP, PMS_SET_BACKUP};

uint32_t covert_cameras(DvrSvrCtx& ctx);

// Notes in a connection what it may be told unasked, and ends a remote one whose user is gone or
// disabled. The second does it for all, after accounts or covert cameras have changed.
void apply_rights(DvrSvrCtx& ctx, ZnClient& client);
void apply_rights(DvrSvrCtx& ctx);

class Access {
 public:
    static Access Of(DvrSvrCtx& ctx, const ZnClient& client);
    // As the guest, nobody has a right that he lacks under his own name.
    static Access Of(DvrSvrCtx& ctx, const PeerLogin& login);

    const Bitmask256& rights() const { return rights_; }
    bool Has(int16_t right) const { return rights_.GetBit(right); }
    bool HasAny(const AnyRight& rights) const;

    uint32_t AskFlags() const;

    // A bit for each of the user's cameras.
    uint32_t Cameras() const;
    bool HasCamera(int32_t camera) const;

    // Media sessions. Their cameras are without the covert ones that the user may not see.
    bool MayOpen(shstype kind) const;
    uint32_t Cameras(shstype kind) const;

 private:
    Access(DvrSvrCtx& ctx, const Bitmask256& rights) : ctx_(ctx), rights_(rights) {}

    DvrSvrCtx& ctx_;
    Bitmask256 rights_;
};

}  // namespace zn
