#include "server/engine/network/peers/passports.h"

#include <algorithm>

#include "media/core/remote/sks_server.h"
#include "server/engine/context/context.h"
#include "server/engine/network/peers/access.h"
#include "server/engine/network/peers/client_list.h"

namespace zn {

ZNGUID Passports::ForLogin(std::shared_ptr<const ZnClient> owner) {
    return Issue({.owner = std::move(owner)});
}

ZNGUID Passports::ForEmergency() { return Issue({.owner = {}, .kind = kShsLive}); }

ZNGUID Passports::ForBackup(const ZnClient& requester) {
    return Issue(
        {.owner = {},
         .kind = kShsBackup,
         .cameras = Access::Of(ctx_, requester).Cameras(kShsBackup),
         .requester = requester.is_local() ? std::nullopt : std::optional(requester.login())});
}

// One passport serves all who are to get the same, so the list does not grow with the years.
ZNGUID Passports::Issue(Entry entry) {
    const std::lock_guard guard(lock_);
    for (const Entry& issued : entries_) {
        if (issued.owner == entry.owner && issued.kind == entry.kind &&
            issued.cameras == entry.cameras && issued.requester == entry.requester) {
            return issued.passport;
        }
    }
    if (!guid_gen(&entry.passport)) return {};
    ctx_.sks().PassportReg(&entry.passport);
    return entries_.emplace_back(std::move(entry)).passport;
}

void Passports::Withdraw(const ZNGUID& passport) {
    {
        const std::lock_guard guard(lock_);
        if (!std::erase_if(entries_, [&](const Entry& e) { return e.passport == passport; }))
            return;
        ctx_.sks().PassportUnreg(&passport);
    }
    for (const auto& client : ctx_.clients().All()) {
        if (client->has_shown(passport)) client->End();
    }
}

std::optional<Passports::Entry> Passports::Find(const ZNGUID& passport) const {
    const std::lock_guard guard(lock_);
    const auto found = std::ranges::find(entries_, passport, &Entry::passport);
    return found == entries_.end() ? std::nullopt : std::optional(*found);
}

std::optional<uint32_t> Passports::Cameras(const ZNGUID& passport, shstype kind) const {
    const std::optional<Entry> entry = Find(passport);
    if (!entry) return {};
    const auto of_login = [&](const PeerLogin& login, uint32_t cameras) {
        const Access access = Access::Of(ctx_, login);
        return access.MayOpen(kind) ? std::optional(access.Cameras(kind) & cameras) : std::nullopt;
    };
    if (entry->owner) return of_login(entry->owner->login(), ~0u);
    if (entry->kind != kind) return {};
    if (entry->requester) return of_login(*entry->requester, entry->cameras);
    return kind == kShsLive ? ~covert_cameras(ctx_) : entry->cameras;
}

}  // namespace zn
