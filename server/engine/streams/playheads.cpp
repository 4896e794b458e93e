#include "server/engine/streams/playheads.h"

#include <algorithm>
#include <utility>

#include "common/time/utime.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/streams/recorded_time.h"
#include "store/recdb/playback/reader.h"
#include "store/recdb/queries/timeline_queries.h"

namespace zn {
namespace {

constexpr utime kLongestPause = 10 * kSecond;  // between two pictures of one recording

Playheads::Day local_day(utime time) {
    TIME_ZONE_INFORMATION zone;
    gettimezoneinformation(&zone);
    Playheads::Day day{};
    getdayzone(utime_to_localstm(time), &zone, &day.first, &day.last);
    return day;
}

}  // namespace

Playheads::~Playheads() {
    ForReaders(kAllCameras, [&](Head& head) { ctx_.store().engine()->CloseReader(head.reader); });
}

void Playheads::ForReaders(uint32_t cameras, const std::function<void(Head&)>& use) {
    if (!ctx_.store().engine()) return;  // the readers went with the store
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (cameras & camera_bit(camera) && heads_[camera].reader) use(heads_[camera]);
    }
}

ZNBReader* Playheads::ReaderOf(int camera) {
    ZNBEngine* const store = ctx_.store().engine();
    ZNBReader*& reader = heads_[camera].reader;
    if (!store || reader) return store ? reader : nullptr;
    if (const uint32_t result =
            store->CreateReader({.channel = static_cast<uint32_t>(camera)}, &reader)) {
        ctx_.log().WriteLog(kLogCritical, kLogDb,
                            u"%s: db reader interface creation failed.(Error Code: 0x%08x)",
                            camera_text(ctx_.settings(), camera), result);
    }
    return reader;
}

uint32_t Playheads::Keep(int camera, uint32_t result, const tagZNBFRAME& frame) {
    if (result != kStoreOk) return result;
    Head& head = heads_[camera];
    head.picture.SetPicture(frame);
    head.sounds.clear();
    head.frame = frame;
    head.frame.data = nullptr;
    return kStoreOk;
}

uint32_t Playheads::Seek(int camera, utime time, bool forward) {
    ZNBReader* const reader = ReaderOf(camera);
    if (!reader) return kStoreMissing;
    tagZNBFRAME frame;
    return Keep(camera, reader->ReadVideo(&frame, within_calendar(time), forward, 0), frame);
}

uint32_t Playheads::BackToKeyFrame(int camera) {
    tagZNBFRAME frame = heads_[camera].frame;
    if (is_key(frame.kind)) return kStoreOk;
    ZNBReader* const reader = ReaderOf(camera);
    return reader ? Keep(camera, reader->ReadKeyFrameOf(&frame), frame) : kStoreMissing;
}

// Goes past the pictures that depend on a key frame that cannot be read.
uint32_t Playheads::OnToKeyFrame(int camera) {
    ZNBReader* const reader = ReaderOf(camera);
    tagZNBFRAME frame;
    uint32_t result = kStoreMissing;
    do {
        if (reader) result = Keep(camera, reader->ReadNextVideo(&frame, nullptr, true, 0), frame);
    } while (result == kStoreOk && !is_key(frame.kind));
    return result;
}

uint32_t Playheads::Advance(int camera, bool forward, bool with_sound) {
    ZNBReader* const reader = ReaderOf(camera);
    const utime from = heads_[camera].frame.time;
    tagZNBFRAME frame, sound;
    const uint32_t result =
        reader ? Keep(camera, reader->ReadNextVideo(&frame, &sound, forward, with_sound), frame)
               : kStoreMissing;
    Check(camera, from, result, result);
    for (; result == kStoreOk && sound.audio_length > 0; reader->ReadMoreSound(&sound)) {
        heads_[camera].sounds.emplace_back().SetSound(sound.time, sound.audio_codec, sound.audio,
                                                      {sound.audio_data, sound.audio_length});
    }
    return result;
}

uint32_t Playheads::SeekAll(uint32_t cameras, utime time, bool forward) {
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (cameras & camera_bit(camera) && Seek(camera, time, forward) != kStoreOk) {
            cameras &= ~camera_bit(camera);
        }
    }
    return cameras;
}

uint32_t Playheads::Cue(uint32_t cameras, utime time, bool forward, const Failure& failed) {
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (!(cameras & camera_bit(camera))) continue;
        uint32_t result = Seek(camera, time, forward);
        const bool found = result == kStoreOk;
        const uint32_t missed = found && forward ? BackToKeyFrame(camera) : result;
        if (found && missed != kStoreOk) result = OnToKeyFrame(camera);
        Check(camera, within_calendar(time), result, missed);
        if (result != kStoreOk) cameras &= ~camera_bit(camera);
        if (failed && is_read_error(missed)) failed(camera, found, missed);
    }
    return cameras;
}

uint32_t Playheads::CueNearest(uint32_t cameras, utime time, bool forward, const Failure& failed) {
    while (true) {
        if (const uint32_t cued = Cue(cameras, time, forward, failed)) return cued;
        const std::optional<Day> day = NearestRecordedDay(cameras, time, forward);
        if (!day) return 0;
        const utime nearest = forward ? day->first : day->last;
        if (forward ? nearest <= time : nearest >= time) return 0;
        time = nearest;
    }
}

int Playheads::Next(uint32_t cameras, bool forward) const {
    int next = -1;
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (!(cameras & camera_bit(camera))) continue;
        const utime time = frame(camera).time;
        if (next < 0 || (forward ? time < frame(next).time : time > frame(next).time)) {
            next = camera;
        }
    }
    return next;
}

void Playheads::CheckRange(utime from, utime to) {
    if (const ZNBEngine* const store = ctx_.store().engine()) store->WaitForTimelines();
    checked_ = {within_calendar(from), to ? within_calendar(to) : kEndOfCalendar};
    copied_.clear();
    backup_end_.Clear();
}

void Playheads::Withhold(uint32_t cameras) {
    for (auto& [camera, copied] : copied_) {
        if (cameras & camera_bit(camera)) copied.missed = kEndOfCalendar;
    }
}

// Notes what a read that began at `from` has missed.
void Playheads::Check(int camera, utime from, uint32_t result, uint32_t failure) {
    if (!checked_ || camera >= ctx_.GetCamCount()) return;
    const auto [place, is_first] = copied_.try_emplace(camera);
    Copied& copied = place->second;
    if (is_first) copied.gone = GoneOf(camera);
    utime missed = is_read_error(failure) && from < checked_->to ? from : 0;
    ForReaders(camera_bit(camera), [&](Head& head) {
        missed = std::max(missed, head.reader->TakeMissed(checked_->to));
    });
    copied.missed = std::max(copied.missed, missed);
    const utime until = result == kStoreOk ? utime{heads_[camera].frame.time} : checked_->to;
    // Notes this range if something in it could not be read. Also notes a long range: recordings
    // may have been deleted there during the backup, and the reader reports only what was deleted
    // after it had loaded that day's timeline.
    if (missed || until - from > kLongestPause) copied.passed.push_back({from, until});
}

std::vector<RecordedSpan> Playheads::GoneOf(int camera) {
    return ctx_.store().FindMissing(camera, checked_->from, checked_->to);
}

const Block& Playheads::BackupEndMarker() {
    if (!backup_end_.empty() || !checked_) return backup_end_;
    bool whole = true;
    std::map<uint32_t, utime> lost;  // the latest time that is lost, for each kind of recording
    for (const auto& [camera, copied] : copied_) {
        utime lost_until = 0;
        const auto lose = [&](const RecordedSpan& span, utime copied_from) {
            const utime until = std::min({span.end, copied_from, checked_->to});
            lost[span.kind] = std::max(lost[span.kind], until);
            lost_until = std::max(lost_until, until);
        };
        for (const RecordedSpan& span : copied.gone) lose(span, span.end);
        // What was deleted during the backup is lost only where it had not been copied before.
        for (const RecordedSpan& span : GoneOf(camera)) {
            const auto next = std::ranges::lower_bound(copied.passed, span.end, {}, &Range::from);
            if (next != copied.passed.begin() && std::prev(next)->to > span.start)
                lose(span, std::prev(next)->to);
        }
        // Reads that failed up to `lost_until` don't count as read errors: the recordings were
        // probably gone.
        if (copied.missed <= lost_until) continue;
        whole = false;
        ctx_.log().WriteLog(kLogNormal, kLogBackup, u"%s: backup could not read all recordings.",
                            camera_text(ctx_.settings(), camera));
    }
    std::vector<LostRecordings> kinds;
    for (const auto& [kind, until] : lost) kinds.push_back({until, kind});
    has_all_ = whole && kinds.empty();
    return backup_end_ = Block::BackupEndMarker(whole, kinds);
}

void Playheads::Stop(uint32_t cameras) {
    ForReaders(cameras, [](Head& head) { head.reader->CloseVideo(); });
    StopSound(cameras);
}

void Playheads::StopSound(uint32_t cameras) {
    ForReaders(cameras, [](Head& head) {
        head.reader->CloseAudio();
        head.sounds.clear();
    });
}

std::optional<Playheads::Day> Playheads::NearestRecordedDay(uint32_t cameras, utime time,
                                                            bool forward) const {
    const Day today = local_day(std::max(within_calendar(time), kUnixEpoch));
    const utime from = forward ? today.last + 1 : kUnixEpoch;
    const utime to = forward ? kEndOfCalendar : today.first - 1;
    std::optional<utime> nearest;
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (!(cameras & camera_bit(camera))) continue;
        for (const tagEXTTLItem& span :
             recorded_spans(ctx_.store(), camera, from, to).value_or(Spans())) {
            if (span.kind & kRecAudio) continue;
            const utime edge = std::clamp<utime>(forward ? span.start : span.end, from, to);
            if (!nearest || (forward ? edge < *nearest : edge > *nearest)) nearest = edge;
        }
    }
    return nearest ? std::optional(local_day(*nearest)) : std::nullopt;
}

}  // namespace zn
