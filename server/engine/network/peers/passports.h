// The passports that media logins show, each with the reason for which it was given. A passport
// opens nothing when its reason is gone, or when it comes from another address than the one to
// which it was given.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "common/ids/guid.h"
#include "server/engine/network/peers/access.h"
#include "server/engine/network/peers/client.h"

namespace zn {

class Passports {
 public:
    explicit Passports(DvrSvrCtx& ctx) : ctx_(ctx) {}

    // The passport has the rights that the connection's user has at each moment, until it is
    // withdrawn.
    ZNGUID ForLogin(std::shared_ptr<const ZnClient> owner);
    // For live pictures and sound of cameras that are not covert, while the settings name the
    // monitor.
    ZNGUID ForEmergency(const CalledMonitor& monitor, uint32_t address);
    // For a backup of the cameras that the requester may back up now, as long as he may. He need
    // not stay connected, but the login with which he has ordered the backup must stay valid.
    ZNGUID ForBackup(const ZnClient& requester, uint32_t address);

    // The cameras that a remote peer gets for `shown.passport` in a media session of `shown.kind`.
    // Nothing when the passport opens no such session.
    std::optional<uint32_t> Cameras(const ZnClient& peer, const ShownPassport& shown) const;
    bool IsKnown(const ZNGUID& passport) const { return Find(passport).has_value(); }

    // Withdraws a passport, and ends the remote connections that have shown it, also those that are
    // idle or stalled.
    void Withdraw(const ZNGUID& passport);
    // Withdraws all passports whose reason is gone.
    void WithdrawUninvited();

 private:
    struct Entry {
        ZNGUID passport{};
        uint32_t address = 0;
        // The reason is one of these three.
        std::shared_ptr<const ZnClient> owner = {};
        std::optional<CalledMonitor> monitor = {};
        std::optional<PeerLogin> requester = {};
        bool requested_here = false;  // by a local program, whose rights are not checked
        // What the passport opens when it has no owner.
        shstype kind = kShsNone;
        uint32_t cameras = ~0u;

        bool IsLike(const Entry& other) const;
    };

    ZNGUID Issue(Entry entry);
    std::optional<Entry> Find(const ZNGUID& passport) const;
    Access AccessFor(const Entry& entry) const;
    void EndWithoutPassport();

    DvrSvrCtx& ctx_;
    mutable std::mutex lock_;  // guards the list; no other lock is taken while it is held
    std::vector<Entry> entries_;
};

}  // namespace zn
