/*
 * Keeps a budget of tries as a point in time, which each counted try moves a minute ahead. Try
 * charges a record in advance, and Accept takes that charge back and makes the PC known, so Accept
 * must follow a Try for the same user and address. A known PC has its own record, while the others
 * share one for each user. The worker writes the known PCs to the file, without holding the lock
 * during the write.
 */
#include "server/engine/network/peers/guesses.h"

#include <algorithm>
#include <functional>
#include <sstream>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"

namespace zn {

Guesses::Guesses(std::u16string file) : file_(std::move(file)) { Load(); }

Guesses::~Guesses() {
    // The worker is stopped first, so that its save and this one do not write the file at the same
    // time.
    saver_.Stop();
    if (!is_saved_) Save();
}

Guesses::Answer Guesses::Try(const std::u16string& user, const std::u16string& password,
                             uint32_t address, int64_t now_ms) {
    constexpr int kFree = 100;
    const std::lock_guard guard(lock_);
    Tried& tried = TriedFrom({user, address});
    // The same password again does not count, as when a program goes on with an old one: nobody
    // learns anything by it.
    const size_t hash = std::hash<std::u16string>()(password);
    if (tried.last == hash) return Answer::kMayTry;
    // With a new record, the first try gives now + 1 minute, and the 100th gives now + 100 and
    // still passes. The 101st would give now + 101. It is refused and not stored, so refused tries
    // do not lengthen the wait.
    const int64_t forgotten_at = std::max(tried.forgotten_at, now_ms) + kMinute;
    if (forgotten_at <= now_ms + kFree * kMinute) {
        tried.forgotten_at = forgotten_at;
        tried.last = hash;
        return Answer::kMayTry;
    }
    if (tried.told_at && now_ms - tried.told_at < kDay) return Answer::kTooMany;
    tried.told_at = now_ms;
    return Answer::kTooManyNow;
}

void Guesses::Accept(const std::u16string& user, uint32_t address) {
    constexpr size_t kMostKnown = 1000;
    const Pc pc(user, address);
    const std::lock_guard guard(lock_);
    // Looked up before the PC joins known_: Try has charged the shared record if the PC is new,
    // and the minute must come off that one.
    Tried& tried = TriedFrom(pc);
    tried.forgotten_at -= kMinute;
    // Otherwise the same password would pass the next Try without a charge, and Accept would still
    // take a minute off.
    tried.last = 0;
    if (std::ranges::count(known_, pc)) return;
    known_.push_back(pc);
    if (known_.size() > kMostKnown) {
        tried_.erase(known_.front());
        known_.pop_front();
    }
    is_saved_ = false;
    saver_.Post([this] { Save(); });
}

Guesses::Tried& Guesses::TriedFrom(const Pc& pc) {
    return tried_[std::ranges::count(known_, pc) ? pc : Pc(pc.first, 0)];
}

// A line has an address and a user.
void Guesses::Load() {
    FileIO file;
    if (!file.Open(file_.c_str(), kFileRead | kFileShareRead)) return;
    std::string text(file.GetFileSize32(), 0);
    text.resize(file.Read(text.data(), static_cast<uint32_t>(text.size())));
    std::istringstream lines(text);
    std::string user;
    for (uint32_t address; lines >> std::hex >> address && std::getline(lines.ignore(), user);)
        known_.emplace_back(platform::to_utf16(user), address);
}

void Guesses::Save() {
    std::string text;
    {
        const std::lock_guard guard(lock_);
        // Set before the file is written, so that an Accept during the write can clear it again
        // and post another save.
        is_saved_ = true;
        for (const auto& [user, address] : known_)
            text += platform::format("%08X %ls\n", address, user);
    }
    fs_replace_file(file_.c_str(), text.data(), text.size());
}

}  // namespace zn
