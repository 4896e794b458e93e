#include "client/media/sound/sync_grouper.h"

#include <algorithm>

#include "common/time/utime.h"

namespace zn {
namespace {

constexpr size_t kMostReadyUnits = 10;
constexpr size_t kMostWaitingPictures = 200;
// Blocks that lie further apart are not one stretch of sound.
constexpr utime kLongestPause = 15 * kSecond;

}  // namespace

SyncResult SyncGrouper::add_sound(utime time, AUDDATFMT format, const uint8_t* data, int length) {
    if (!data || length < 1) return kSyncNoData;
    if (time <= last_sound_) return kSyncRepeated;
    const int rate = format.sample_rate * static_cast<int64_t>(format.channels * format.bits) / 8;
    if (rate < 1) return kSyncBadFormat;
    if (rate != bytes_per_second_) sounds_.clear();
    bytes_per_second_ = rate;
    last_sound_ = time;
    if (!sounds_.empty() && time - sounds_.back().end <= kLongestPause) sounds_.back().end = time;
    sounds_.push_back({time, time + kSecond, share_bytes({data, data + length})});
    if (sounds_.size() > 1 && !flushed_) group();
    return kSyncTaken;
}

SyncResult SyncGrouper::add_picture(SyncPicture picture, const void* origin) {
    if (picture.time == last_picture_ && origin != last_origin_) return kSyncRepeated;
    if (ready_.size() >= kMostReadyUnits) return kSyncFull;
    flushed_ = false;
    last_picture_ = picture.due = picture.time;
    last_origin_ = origin;
    pictures_.push_back(std::move(picture));
    group();
    if (pictures_.size() >= kMostWaitingPictures) {
        while (!sounds_.empty()) place_sound();
        last_sound_ = bytes_per_second_ = 0;
    }
    return kSyncTaken;
}

SyncResult SyncGrouper::flush() {
    if (flushed_) return kSyncRepeated;
    flushed_ = true;
    group();
    ready_.emplace_back();
    return kSyncTaken;
}

// Sound and pictures do not come in exact order, so the newest of both are held back.
bool SyncGrouper::has_enough() const {
    if (flushed_) return !pictures_.empty();
    return pictures_.size() > 2 || (sounds_.size() > 2 && pictures_.size() >= 2);
}

void SyncGrouper::group() {
    while (has_enough()) {
        if (sounds_.empty() || pictures_.front().time < sounds_.front().start) {
            place_picture();
        } else if (sounds_.size() > 1 || flushed_) {
            place_sound();
        } else {
            break;  // only the next block tells where this one ends
        }
    }
    for (; !open_.empty() && (open_.front().done || flushed_); open_.pop_front()) {
        make_ready(std::move(open_.front()));
    }
}

// The open unit for a picture of that time, or a new one. Units that are passed over get nothing
// more.
SyncGrouper::OpenUnit& SyncGrouper::unit_for(utime time) {
    for (auto unit = open_.rbegin(); unit != open_.rend(); ++unit) {
        const utime end = unit->sound ? unit->end : unit->start + kSecond;
        if (!unit->done && time >= unit->start && time < end) return *unit;
        unit->done = true;
    }
    OpenUnit& unit = open_.emplace_back();
    unit.start = unit.end = time;
    return unit;
}

void SyncGrouper::place_sound() {
    for (OpenUnit& unit : open_) unit.done = true;
    Sound& sound = sounds_.front();
    open_.push_back({{sound.start, sound.end, {}, std::move(sound.data)}});
    sounds_.pop_front();
}

void SyncGrouper::place_picture() {
    OpenUnit& unit = unit_for(pictures_.front().time);
    unit.end = std::max(unit.end, pictures_.front().time);
    unit.pictures.push_back(std::move(pictures_.front()));
    pictures_.pop_front();
}

void SyncGrouper::make_ready(SyncUnit unit) {
    if (unit.sound && unit.end != unit.start) {
        for (SyncPicture& picture : unit.pictures) {
            picture.due =
                unit.start + (picture.time - unit.start) * kSecond / (unit.end - unit.start);
        }
    } else if (!unit.sound && ready_until_ != 0) {
        // Starts the unit earlier, so that it includes the pause after the previous unit, but at
        // most a second of it.
        unit.start = std::max(ready_until_, unit.start - kSecond);
    }
    ready_until_ = unit.end;
    ready_.push_back(std::move(unit));
}

}  // namespace zn
