#include "store/blockdb/timeline/timeline_slot.h"

#include <algorithm>
#include <mutex>
#include <span>
#include <utility>

#include "common/time/utime.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

std::span<const tagEXTTLItem> spans_since(const BDBTimeRangeList& list, utime start) {
    const auto& items = list.items();
    return {std::ranges::lower_bound(items, start, {}, &tagEXTTLItem::start), items.end()};
}

}  // namespace

bool BDBTimelineSlot::Load() {
    CsGuard guard(lock_);
    if (loaded_) return true;
    ChannelSpans found;
    bool is_whole;
    if (read_timeline(storage_, channel_, &found, &is_whole) == TimelineState::kUnreadable) {
        return false;
    }
    loaded_ = true;
    // What waited is newer than the file.
    const auto video = std::exchange(video_, BDBTimeRangeList(std::move(found.pictures)));
    const auto audio = std::exchange(audio_, BDBTimeRangeList(std::move(found.sound)));
    NoteSave(is_whole);
    for (const auto& list : {video, audio}) {
        for (const tagEXTTLItem& item : list.items()) list_of(item.kind).Append(item);
    }
    return true;
}

bool BDBTimelineSlot::Add(const tagEXTTLItem& item) {
    CsGuard guard(lock_);
    Load();
    return table_of_kind(item.kind) && list_of(item.kind).Append(item) == kStoreOk;
}

bool BDBTimelineSlot::Save(const std::function<bool()>& is_there) {
    // Up to here it is written whole, with its digest: after a year that would take longer than
    // many pictures.
    constexpr int kShort = 1000;
    CsGuard guard(lock_);
    if (!Load()) return false;
    const utime since =
        Count() > kShort ? std::min(video_.saved_before(), audio_.saved_before()) : 0;
    const auto items = merge_spans(spans_since(video_, since), spans_since(audio_, since));
    const auto kept = static_cast<uint32_t>(Count() - items.size());
    saves_++;
    const uint32_t result = BDBTimelineWriter().Write(storage_, channel_, items, is_there, kept);
    NoteSave(result == kStoreOk);
    return result == kStoreOk;
}

void BDBTimelineSlot::NoteSave(bool saved) {
    video_.NoteSave(saved);
    audio_.NoteSave(saved);
}

bool BDBTimelineSlot::IsSaved() {
    CsGuard guard(lock_);
    return video_.saved_before() == INT64_MAX && audio_.saved_before() == INT64_MAX;
}

void BDBTimelineSlot::DoubtFile() {
    CsGuard guard(lock_);
    NoteSave(false);
}

void BDBTimelineSlot::Seal(const std::function<bool()>& is_there) {
    std::unique_lock guard(lock_);
    const int saves = saves_;
    guard.unlock();
    seal_timeline(storage_, channel_, [&] {
        guard.lock();
        return saves == saves_ && is_there();
    });
}

int BDBTimelineSlot::CutAll(utime time, bool after) {
    if (time <= 0) return 0;
    CsGuard guard(lock_);
    Load();
    const auto all = [](uint32_t) { return true; };
    if (after) told_until_ = std::min(told_until_, time);
    if (after) return video_.CutAfter(time, all) + audio_.CutAfter(time, all);
    return video_.CutBefore(time, all) + audio_.CutBefore(time, all);
}

int BDBTimelineSlot::CutTable(uint32_t table, utime time) {
    CsGuard guard(lock_);
    Load();
    auto& list = table == kAudioTable ? audio_ : video_;
    return list.CutBefore(time, [&](uint32_t kind) { return table_of_kind(kind) == table; });
}

int BDBTimelineSlot::CutAudioOf(uint32_t table, utime time) {
    CsGuard guard(lock_);
    Load();
    return audio_.CutBefore(
        time, [&](uint32_t kind) { return table_of_kind(kind & ~kRecAudio) == table; });
}

std::optional<tagEXTTLItem> BDBTimelineSlot::Last(bool audio) {
    CsGuard guard(lock_);
    Load();
    const auto& items = (audio ? audio_ : video_).items();
    return items.empty() ? std::nullopt : std::optional(items.back());
}

std::vector<tagEXTTLItem> BDBTimelineSlot::Pictures(utime time) {
    CsGuard guard(lock_);
    Load();
    const auto& items = video_.items();
    return {std::ranges::upper_bound(items, time, {}, &tagEXTTLItem::end), items.end()};
}

std::vector<tagEXTTLItem> BDBTimelineSlot::NewPictures() {
    CsGuard guard(lock_);
    std::vector<tagEXTTLItem> pictures = Pictures(told_until_ - kHour);
    if (!pictures.empty()) told_until_ = pictures.back().end;
    return pictures;
}

int BDBTimelineSlot::Count() {
    CsGuard guard(lock_);
    Load();
    return static_cast<int>(video_.items().size() + audio_.items().size());
}

}  // namespace zn
