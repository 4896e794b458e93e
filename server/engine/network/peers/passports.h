// The passports that media logins show, and what each of them opens.
#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "common/ids/guid.h"
#include "media/core/model/media.h"
#include "server/engine/network/peers/client.h"

namespace zn {

class DvrSvrCtx;

class Passports {
 public:
    explicit Passports(DvrSvrCtx& ctx) : ctx_(ctx) {}

    // It has the rights that the connection's user has at each moment, until it is withdrawn.
    ZNGUID ForLogin(std::shared_ptr<const ZnClient> owner);
    // Ends the remote connections that have shown it, also those that are idle or stalled.
    void Withdraw(const ZNGUID& passport);
    // These last as long as the recorder runs. The first opens live pictures that are not covert,
    // the second a backup of the cameras that the requester may back up, now and at each moment.
    ZNGUID ForEmergency();
    ZNGUID ForBackup(const ZnClient& requester);

    // The cameras that a remote peer gets for it in a session of that kind. Nothing when it opens
    // no such session.
    std::optional<uint32_t> Cameras(const ZNGUID& passport, shstype kind) const;

 private:
    struct Entry {
        ZNGUID passport{};
        std::shared_ptr<const ZnClient> owner;
        shstype kind = kShsNone;  // without an owner: the one that it opens
        uint32_t cameras = 0;
        std::optional<PeerLogin> requester = {};  // of a backup, on another PC
    };

    ZNGUID Issue(Entry entry);
    std::optional<Entry> Find(const ZNGUID& passport) const;

    DvrSvrCtx& ctx_;
    mutable std::mutex lock_;
    std::vector<Entry> entries_;
};

}  // namespace zn
