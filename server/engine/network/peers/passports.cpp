/*
 * Issues passports, and works out anew at each question what they open. An entry stores the reason
 * for a passport rather than its rights: Cameras finds the entry, asks AccessFor what the reason
 * is worth now, and cuts that down to the cameras stored at issue. Withdrawing takes entries off
 * the list first, and then walks the connections to end those whose passport is no longer found.
 * The lock covers only the list, so rights are judged on copies.
 */
#include "server/engine/network/peers/passports.h"

#include <algorithm>

#include "server/engine/context/context.h"
#include "server/engine/network/peers/client_list.h"

namespace zn {

ZNGUID Passports::ForLogin(std::shared_ptr<const ZnClient> owner) {
    const uint32_t address = owner->address();
    return Issue({.address = address, .owner = std::move(owner)});
}

ZNGUID Passports::ForEmergency(const CalledMonitor& monitor, uint32_t address) {
    return Issue({.address = address, .monitor = monitor, .kind = kShsLive});
}

ZNGUID Passports::ForBackup(const ZnClient& requester, uint32_t address) {
    // The cameras are fixed here, and Cameras later masks them with the current rights. If the
    // requester has cameras 0b0111 now and 0b1101 later, the passport then opens 0b0101: it can
    // lose cameras, but not gain any that he gets afterwards.
    return Issue({.address = address,
                  .requester = requester.login(),
                  .requested_here = requester.is_local(),
                  .kind = kShsBackup,
                  .cameras = Access::Of(ctx_, requester).Cameras(kShsBackup)});
}

bool Passports::Entry::IsLike(const Entry& other) const {
    return address == other.address && owner == other.owner && monitor == other.monitor &&
           requester == other.requester && requested_here == other.requested_here &&
           kind == other.kind && cameras == other.cameras;
}

// An entry that is like an issued one gets the same passport, so the list does not grow with the
// years. A limit for each user keeps it small when a user names ever new addresses.
ZNGUID Passports::Issue(Entry entry) {
    constexpr int kMostOfOneUser = 100;
    const std::lock_guard guard(lock_);
    for (const Entry& issued : entries_) {
        if (issued.IsLike(entry)) return issued.passport;
    }
    // When no id can be made, the caller gets an empty passport and nothing is stored.
    if (!guid_gen(&entry.passport)) return {};
    if (entry.requester &&
        std::ranges::count(entries_, entry.requester, &Entry::requester) >= kMostOfOneUser) {
        // New entries go to the end, so the first one found is the user's oldest. Its passport
        // opens nothing from now on. Passports for logins and monitors have no requester and do
        // not count.
        entries_.erase(std::ranges::find(entries_, entry.requester, &Entry::requester));
    }
    return entries_.emplace_back(std::move(entry)).passport;
}

std::optional<Passports::Entry> Passports::Find(const ZNGUID& passport) const {
    const std::lock_guard guard(lock_);
    const auto found = std::ranges::find(entries_, passport, &Entry::passport);
    // Returns a copy, so that the caller can go on without the lock while another thread changes
    // the list.
    return found == entries_.end() ? std::nullopt : std::optional(*found);
}

Access Passports::AccessFor(const Entry& entry) const {
    if (entry.owner) return Access::Of(ctx_, *entry.owner);
    if (entry.monitor) return Access::Of(ctx_, *entry.monitor);
    // Issue is given one of the three reasons each time, so without an owner or a monitor there is
    // a requester.
    return entry.requested_here ? Access::Of(ctx_, *entry.requester).WithEveryRight()
                                : Access::OfRemote(ctx_, *entry.requester);
}

std::optional<uint32_t> Passports::Cameras(const ZnClient& peer, const ShownPassport& shown) const {
    const std::optional<Entry> entry = Find(shown.passport);
    if (!entry || entry->address != peer.address()) return {};
    // A login's passport has no kind of its own, and MayOpen alone decides for it. The others open
    // just the kind for which they were issued.
    if (!entry->owner && entry->kind != shown.kind) return {};
    const Access access = AccessFor(*entry);
    if (!access.MayOpen(shown.kind)) return {};
    return access.Cameras(shown.kind) & entry->cameras;
}

void Passports::Withdraw(const ZNGUID& passport) {
    {
        // The lock must be free again before EndWithoutPassport, which takes it in Find: the mutex
        // is not recursive.
        const std::lock_guard guard(lock_);
        if (!std::erase_if(entries_, [&](const Entry& e) { return e.passport == passport; }))
            return;
    }
    EndWithoutPassport();
}

void Passports::WithdrawUninvited() {
    std::vector<Entry> uninvited;
    {
        const std::lock_guard guard(lock_);
        uninvited = entries_;
    }
    // Drops the entries that are still good, so that those to withdraw remain.
    std::erase_if(uninvited, [&](const Entry& entry) {
        const bool has_left = entry.owner && entry.owner->has_ended();
        return !has_left && AccessFor(entry).is_invited();
    });
    {
        const std::lock_guard guard(lock_);
        // Compares by passport, so an entry issued since the copy was made stays. The copies also
        // still hold the owners, so no client is destroyed while the lock is held.
        std::erase_if(entries_, [&](const Entry& entry) {
            return std::ranges::count(uninvited, entry.passport, &Entry::passport);
        });
    }
    EndWithoutPassport();
}

// Ends the connections whose passport was withdrawn, and the sound of cameras that a passport no
// longer opens: sound is pushed to a connection whether it asks for more or not.
void Passports::EndWithoutPassport() {
    for (const auto& client : ctx_.clients().All()) {
        const std::optional<ShownPassport> shown = client->shown();
        if (!shown) continue;
        if (!IsKnown(shown->passport)) client->End();
        client->heard &= Cameras(*client, *shown).value_or(0);
    }
}

}  // namespace zn
