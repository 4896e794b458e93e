#include "store/blockdb/timeline/timeline_slot.h"

#include <algorithm>
#include <utility>

#include "store/blockdb/results.h"

namespace zn {

bool BDBTimelineSlot::Load() {
    CsGuard guard(lock_);
    if (loaded_) return true;
    std::vector<tagEXTTLItem> items;
    if (read_timeline(storage_, channel_, &items) == TimelineState::kUnreadable) return false;
    loaded_ = true;
    // What waited is newer than the file.
    const BDBTimeRangeList video = std::exchange(video_, {}), audio = std::exchange(audio_, {});
    for (const auto& list : {items, video.items(), audio.items()}) {
        for (const tagEXTTLItem& item : list) list_of(item.kind).Append(item);
    }
    return true;
}

bool BDBTimelineSlot::Add(const tagEXTTLItem& item) {
    CsGuard guard(lock_);
    Load();
    return table_of_kind(item.kind) && list_of(item.kind).Append(item) == kStoreOk;
}

bool BDBTimelineSlot::Save(const std::function<bool()>& is_there) {
    CsGuard guard(lock_);
    if (!Load()) return false;
    std::vector<tagEXTTLItem> items;
    // On equal starts the first list's item comes first.
    std::ranges::merge(video_.items(), audio_.items(), std::back_inserter(items), {},
                       &tagEXTTLItem::start, &tagEXTTLItem::start);
    return writer_.Write(storage_, channel_, items, is_there) == kStoreOk;
}

int BDBTimelineSlot::CutAll(utime time, bool after) {
    if (time <= 0) return 0;
    CsGuard guard(lock_);
    Load();
    const auto all = [](uint32_t) { return true; };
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

std::vector<tagEXTTLItem> BDBTimelineSlot::Pictures() {
    CsGuard guard(lock_);
    Load();
    return video_.items();
}

int BDBTimelineSlot::Count() {
    CsGuard guard(lock_);
    Load();
    return static_cast<int>(video_.items().size() + audio_.items().size());
}

}  // namespace zn
