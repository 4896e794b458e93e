#include "store/blockdb/core/storage_order.h"

#include <algorithm>
#include <tuple>

#include "common/time/clocks.h"

namespace zn {

namespace {

// Looking at all storages for every frame would cost more than the frame.
constexpr int64_t kOrderHolds_us = 10'000;

enum Place { kPartlyFilled, kEmpty, kInHand, kFull, kTooSmall, kSilent, kFailing };

std::tuple<Place, utime, uint32_t> place_of(BDBStorage& storage) {
    const bool room = storage.HasRoom();
    if (!storage.Answers()) {
        // After the clock was set back, each storage first deletes what it recorded after the new
        // time, and answers only then. Meanwhile the current one stays the first, because recording
        // waits for that one alone.
        return {storage.has_failed() ? kFailing : kSilent, !storage.is_current, storage.id()};
    }
    if (!room && storage.IsTooSmall()) return {kTooSmall, 0, storage.id()};
    // A storage that is not the current one has room in hand only once its discarded files are
    // deleted. They count as free space before that, but a drive that hangs never deletes them.
    const bool is_ready = storage.is_current || storage.discarded_size() == 0;
    if (!room && is_ready && storage.HasRoomInHand()) {
        // The one with the least room comes first, and so stays the first while it is filled.
        return {kInHand, storage.RoomLeft(), storage.id()};
    }
    const utime oldest = room ? storage.OldestTime() : storage.NextToGo();
    if (room) return {oldest ? kPartlyFilled : kEmpty, oldest, storage.id()};
    // A full storage on which nothing may be deleted comes after the others.
    return {kFull, oldest ? oldest : INT64_MAX, storage.id()};
}

}  // namespace

void BDBStorageOrder::Sort() {
    std::vector<std::pair<std::tuple<Place, utime, uint32_t>, Storage>> places;
    for (const Storage& storage : storages_) places.emplace_back(place_of(*storage), storage);
    // When the current storage is full, another full one doesn't take its place. Otherwise
    // recording would follow the oldest file from drive to drive, and could make files of one
    // picture each.
    auto& [place, oldest, id] = places.front().first;
    if (place == kFull) oldest = 0;
    std::ranges::sort(places);
    for (size_t i = 0; i < places.size(); i++) {
        storages_[i] = places[i].second;
        storages_[i]->is_current = i == 0;
    }
    current_has_room_ = std::get<Place>(places.front().first) < kInHand;
    sorted_us_ = hqtime_now_us();
}

void BDBStorageOrder::Add(Storage storage) {
    CsGuard guard(lock_);
    storages_.push_back(std::move(storage));
    Sort();
}

bool BDBStorageOrder::Remove(uint32_t id) {
    CsGuard guard(lock_);
    const bool removed = std::erase_if(storages_, [&](const Storage& s) { return s->id() == id; });
    if (!storages_.empty()) storages_.front()->is_current = true;
    return removed;
}

bool BDBStorageOrder::Select() {
    CsGuard guard(lock_);
    if (storages_.size() < 2) return false;
    const Storage before = storages_.front();
    const bool as_it_was = before->HasRoom() == current_has_room_ && !before->has_failed();
    if (as_it_was && hqtime_now_us() - sorted_us_ < kOrderHolds_us) return false;
    Sort();
    // Asks the drive of the new current storage. If it hangs, it has failed, and the next one is
    // asked.
    while (storages_.front() != before && !storages_.front()->has_failed() &&
           !storages_.front()->AnswersNow()) {
        Sort();
    }
    return storages_.front() != before;
}

BDBStorageOrder::Storage BDBStorageOrder::GetAt(int position) const {
    CsGuard guard(lock_);
    const bool there = position >= 0 && position < static_cast<int>(storages_.size());
    return there ? storages_[position] : nullptr;
}

BDBStorageOrder::Storage BDBStorageOrder::FindById(uint32_t id) const {
    CsGuard guard(lock_);  // the order must not change between the two calls
    return GetAt(PositionOf(id));
}

int BDBStorageOrder::PositionOf(uint32_t id) const {
    CsGuard guard(lock_);
    auto storage = std::ranges::find(storages_, id, [](const Storage& s) { return s->id(); });
    return storage == storages_.end() ? -1 : static_cast<int>(storage - storages_.begin());
}

std::vector<BDBStorageOrder::Storage> BDBStorageOrder::All() const {
    CsGuard guard(lock_);
    return storages_;
}

BDBStorageOrder::Storage BDBStorageOrder::Previous() const {
    const std::vector<Storage> all = All();
    if (all.size() < 2) return nullptr;
    return *std::max_element(all.begin() + 1, all.end(), [](const Storage& a, const Storage& b) {
        return std::tuple(a->NewestTime(), a->id()) < std::tuple(b->NewestTime(), b->id());
    });
}

}  // namespace zn
