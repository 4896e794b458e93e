/*
 * Issues the ids that open media sessions, and tells which cameras an id is good for. Each id is
 * listed with its reason and registered with the media server under the same lock. Cameras takes a
 * copy of the entry and judges it after the lock is released, by the rights of that moment.
 */
#include "server/engine/network/passports.h"

#include <algorithm>

#include "media/core/remote/sks_server.h"
#include "server/engine/context/context.h"
#include "server/engine/network/access.h"
#include "server/engine/network/client.h"

namespace zn {

ZNGUID Passports::ForLogin(std::shared_ptr<const ZnClient> owner) {
    return Issue({.owner = std::move(owner)});
}

ZNGUID Passports::ForEmergency() { return Issue({.owner = {}, .kind = kShsLive}); }

ZNGUID Passports::ForBackup(uint32_t cameras) {
    return Issue({.owner = {}, .kind = kShsBackup, .cameras = cameras});
}

// One passport serves all who are to get the same, so the list does not grow with the years.
ZNGUID Passports::Issue(Entry entry) {
    const std::lock_guard guard(lock_);
    for (const Entry& issued : entries_) {
        // Owners are compared as pointers, so two connections of the same user get different
        // passports.
        if (issued.owner == entry.owner && issued.kind == entry.kind &&
            issued.cameras == entry.cameras) {
            return issued.passport;
        }
    }
    // Without a new id, nothing is registered or listed.
    if (!guid_gen(&entry.passport)) return {};
    ctx_.sks().PassportReg(&entry.passport);
    return entries_.emplace_back(std::move(entry)).passport;
}

void Passports::Withdraw(const ZNGUID& passport) {
    const std::lock_guard guard(lock_);
    std::erase_if(entries_, [&](const Entry& entry) { return entry.passport == passport; });
    ctx_.sks().PassportUnreg(&passport);
}

std::optional<Passports::Entry> Passports::Find(const ZNGUID& passport) const {
    const std::lock_guard guard(lock_);
    const auto found = std::ranges::find(entries_, passport, &Entry::passport);
    return found == entries_.end() ? std::nullopt : std::optional(*found);
}

std::optional<uint32_t> Passports::Cameras(const ZNGUID& passport, shstype kind) const {
    const std::optional<Entry> entry = Find(passport);
    if (!entry) return {};
    // A login's passport is not bound to one kind of session: the user's present rights decide.
    // The others open only the kind they were issued for.
    if (entry->owner) {
        const Access access = Access::OfUser(ctx_, entry->owner->user());
        return access.MayOpen(kind) ? std::optional(access.Cameras(kind)) : std::nullopt;
    }
    if (entry->kind != kind) return {};
    return kind == kShsLive ? ~covert_cameras(ctx_) : entry->cameras;
}

}  // namespace zn
