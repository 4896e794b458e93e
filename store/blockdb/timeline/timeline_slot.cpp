#include "store/blockdb/timeline/timeline_slot.h"

#include <algorithm>
#include <mutex>
#include <span>
#include <utility>

#include "common/time/utime.h"
#include "store/blockdb/results.h"

namespace zn {

namespace {

// The most spans of a short timeline. A short one is written as a whole, with its digest, at each
// change. With a year of events, that would take longer than writing many pictures.
constexpr int kShort = 1000;

std::span<const tagEXTTLItem> spans_since(const BDBTimeRangeList& list, utime start) {
    const auto& items = list.items();
    return {std::ranges::lower_bound(items, start, {}, &tagEXTTLItem::start), items.end()};
}

}  // namespace

bool BDBTimelineSlot::Load(const std::function<void(BDBTimelineSlot& found)>& align) {
    if (is_loaded()) return true;
    ChannelSpans spans;
    bool is_whole;
    if (read_timeline(storage_, channel_, &spans, &is_whole) == TimelineState::kUnreadable) {
        return false;
    }
    BDBTimelineSlot found(storage_, channel_);
    found.video_ = BDBTimeRangeList(std::move(spans.pictures));
    found.audio_ = BDBTimeRangeList(std::move(spans.sound));
    found.NoteSave(is_whole);
    align(found);

    CsGuard guard(lock_);
    std::swap(video_, found.video_);
    std::swap(audio_, found.audio_);
    loaded_ = true;
    // Adds the waiting spans, which are newer than the file's spans.
    for (const BDBTimeRangeList* waiting : {&found.video_, &found.audio_}) {
        for (tagEXTTLItem item : waiting->items()) {
            const auto last = Last(item.kind & kRecAudio);
            if (last) item.start = std::max(item.start, last->end + 1);
            list_of(item.kind).Append(item);
        }
    }
    return true;
}

bool BDBTimelineSlot::is_loaded() {
    CsGuard guard(lock_);
    return loaded_;
}

bool BDBTimelineSlot::Add(const tagEXTTLItem& item) {
    CsGuard guard(lock_);
    return table_of_kind(item.kind) && list_of(item.kind).Append(item) == kStoreOk;
}

bool BDBTimelineSlot::Save(const std::function<bool()>& is_there) {
    // While the drive's thread writes a long timeline anew, recording threads leave their spans to
    // it.
    do {
        const std::unique_lock writing(file_lock_, std::try_to_lock);
        if (!writing) return true;
        if (!Write(is_there)) return false;
    } while (!IsSaved());
    return true;
}

bool BDBTimelineSlot::Write(const std::function<bool()>& is_there) {
    std::unique_lock guard(lock_);
    if (!loaded_) return false;
    const utime since =
        Count() > kShort ? std::min(video_.saved_before(), audio_.saved_before()) : 0;
    const auto items = merge_spans(spans_since(video_, since), spans_since(audio_, since));
    const auto kept = static_cast<uint32_t>(Count() - items.size());
    NoteSave(true);
    guard.unlock();
    saves_++;
    const bool saved =
        BDBTimelineWriter().Write(storage_, channel_, items, is_there, kept) == kStoreOk;
    if (!saved) DoubtFile();
    return saved;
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
    std::unique_lock writing(file_lock_);
    const int saves = saves_;
    writing.unlock();
    seal_timeline(storage_, channel_, [&] {
        writing.lock();
        return saves == saves_ && is_there();
    });
    if (writing) writing.unlock();
    if (!IsSaved()) Save(is_there);  // spans that another thread has left to this one
}

int BDBTimelineSlot::CutBefore(BDBTimeRangeList& list, utime time,
                               const BDBTimeRangeList::Predicate& accepts) {
    // The cut of a long timeline is put off by this many ms for each of its spans: about a day for
    // a million spans.
    constexpr utime kForEach = 100;
    const utime wait = Count() > kShort ? Count() * kForEach : 0;
    utime first = 0;
    // If all accepted spans must go, cuts at once: without new recordings of these kinds, there may
    // never be another cut.
    for (const tagEXTTLItem& item : list.items()) {
        if (!accepts(item.kind)) continue;
        if (first == 0) first = item.start;
        if (item.end < time) continue;
        if (time - first < wait) return 0;
        break;
    }
    return list.CutBefore(time, accepts);
}

int BDBTimelineSlot::CutAll(utime time, bool after) {
    if (time <= 0) return 0;
    CsGuard guard(lock_);
    const auto all = [](uint32_t) { return true; };
    if (after) told_until_ = std::min(told_until_, time);
    if (after) return video_.CutAfter(time, all) + audio_.CutAfter(time, all);
    return CutBefore(video_, time, all) + CutBefore(audio_, time, all);
}

int BDBTimelineSlot::CutTable(uint32_t table, utime time) {
    CsGuard guard(lock_);
    auto& list = table == kAudioTable ? audio_ : video_;
    return CutBefore(list, time, [&](uint32_t kind) { return table_of_kind(kind) == table; });
}

int BDBTimelineSlot::CutAudioOf(uint32_t table, utime time) {
    CsGuard guard(lock_);
    return CutBefore(audio_, time,
                     [&](uint32_t kind) { return table_of_kind(kind & ~kRecAudio) == table; });
}

std::optional<tagEXTTLItem> BDBTimelineSlot::Last(bool audio) {
    CsGuard guard(lock_);
    const auto& items = (audio ? audio_ : video_).items();
    return items.empty() ? std::nullopt : std::optional(items.back());
}

std::vector<tagEXTTLItem> BDBTimelineSlot::Pictures(utime time) {
    CsGuard guard(lock_);
    const auto& items = video_.items();
    return {std::ranges::upper_bound(items, time, {}, &tagEXTTLItem::end), items.end()};
}

std::vector<tagEXTTLItem> BDBTimelineSlot::NewPictures() {
    CsGuard guard(lock_);
    if (!loaded_) return {};
    std::vector<tagEXTTLItem> pictures = Pictures(told_until_ - kHour);
    if (!pictures.empty()) told_until_ = pictures.back().end;
    return pictures;
}

int BDBTimelineSlot::Count() {
    CsGuard guard(lock_);
    return static_cast<int>(video_.items().size() + audio_.items().size());
}

}  // namespace zn
