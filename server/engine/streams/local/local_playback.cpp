#include "server/engine/streams/local/local_playback.h"

#include <algorithm>

#include "common/time/utime.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/streams/stills.h"

namespace zn {

LocalPlayback::LocalPlayback(DvrSvrCtx& ctx, const std::atomic<bool>& stop)
    : ctx_(ctx), outlet_(ctx, kShsQuery, stop), heads_(ctx) {}

void LocalPlayback::Run() {
    outlet_.Run([this](shsreq request) { Serve(request); }, [this] { return SendNext(); });
}

void LocalPlayback::Serve(shsreq request) {
    switch (request) {
        case kReqQuery:
        case kReqStart:
            return TakeQuery();
        case kReqStop: {
            const uint32_t stopped = ~outlet_.started();
            heads_.Stop(stopped);
            outlet_.Empty(stopped);
            cameras_ &= ~stopped;
            for (int camera = 0; camera < kMostCameras; ++camera) {
                if (stopped & camera_bit(camera)) groups_[camera] = 0;
            }
            return;
        }
        case kReqAudioStop:
            return heads_.StopSound(~outlet_.heard());
        case kReqStep:
        case kReqGoto:
            running_ = false;
            outlet_.Empty(kAllCameras);
            request == kReqStep ? Step() : Goto();
            return heads_.Stop(kAllCameras);
        default:
            return;
    }
}

void LocalPlayback::Step() {
    uint64_t cameras;
    utime from, to;
    strmdir direction;
    int from_key_frame, extra;
    if (!ctx_.shs().QueryGetStepReq(cameras, from, to, direction, from_key_frame, extra)) return;
    if (direction != kStrmForward) direction = kStrmBackward;
    const StillsSent sent =
        send_step(heads_, {cameras, from, to, direction, from_key_frame, extra}, outlet_.sender());
    if (sent.needs_marker) outlet_.SendMarker(cameras_of(cameras), Block::EndMarker(direction));
    outlet_.Flush();
    ctx_.shs().QueryStepStop();
}

void LocalPlayback::Goto() {
    uint64_t cameras;
    utime time, limit;
    int from_key_frame, exactly;
    if (!ctx_.shs().QueryGetGotoReq(cameras, time, limit, from_key_frame, exactly)) return;
    const StillsSent sent =
        send_goto(heads_, {cameras, time, limit, {from_key_frame, exactly}}, outlet_.sender());
    if (sent.needs_marker) outlet_.SendMarker(cameras_of(cameras), Block::EndMarker(kStrmForward));
    outlet_.Flush();
    ctx_.shs().QueryGotoStop();
}

void LocalPlayback::TakeQuery() {
    uint64_t cameras, audio;
    utime from;
    int32_t extra;
    if (!ctx_.shs().QueryGetQueryReq(cameras, audio, from, end_, direction_, extra)) return;
    if (direction_ != kStrmForward) direction_ = kStrmBackward;
    asked_ = cameras_of(cameras);
    const auto log = [&](int camera, bool of_key_frame, uint32_t result) {
        ctx_.log().WriteLog(
            kLogNormal, kLogDb, u"%s: playback query by %s failed.(Error Code: 0x%08x)",
            camera_text(ctx_.settings(), camera), of_key_frame ? u"id" : u"time", result);
    };
    cameras_ = heads_.CueNearest(asked_, from, direction_ == kStrmForward, log);
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (asked_ & camera_bit(camera)) ctx_.shs().QueryStreamInit(camera);
    }
    ctx_.shs().QuerySetQueryBit(cameras_);
    running_ = true;
    groups_ = {};
    last_kinds_ = {};
    next_data_.reset();
}

// False when there is nothing to do but wait.
bool LocalPlayback::SendNext() {
    // A console that died may have left other cameras started.
    const uint32_t started = running_ ? outlet_.started() & asked_ : 0;
    if (!started) return false;
    const int camera = heads_.Next(cameras_ & started, direction_ == kStrmForward);
    if (camera < 0) return SendMarker(started);
    if (!outlet_.CanTake(camera)) return false;
    if (IsBeyondRange(camera)) {
        EndRange(camera, heads_.frame(camera).time);
        return true;
    }
    for (const Block& sound : heads_.sounds(camera)) outlet_.PutSound(camera, sound);
    outlet_.Put(camera, heads_.picture(camera).As(kStrmBlock, direction_));
    last_kinds_[camera] = heads_.frame(camera).kind;
    Advance(camera);
    return true;
}

bool LocalPlayback::IsBeyondRange(int camera) {
    const utime time = heads_.frame(camera).time;
    if (direction_ == kStrmForward) return end_ != 0 && time > end_;
    const uint8_t last_kind = last_kinds_[camera];
    if (is_key(last_kind) || !groups_[camera]) groups_[camera] = time;
    const auto is_in_range = [&](utime latest) { return latest && latest >= end_; };
    const bool needs_key_frame = last_kind != 0 && !is_key(last_kind);
    return !needs_key_frame && std::ranges::none_of(groups_, is_in_range);
}

void LocalPlayback::Advance(int camera) {
    const uint32_t result =
        heads_.Advance(camera, direction_ == kStrmForward, outlet_.heard() >> camera & 1);
    if (result == kStoreOk) return;
    cameras_ &= ~camera_bit(camera);
    groups_[camera] = 0;
    if (is_read_error(result)) {
        ctx_.log().WriteLog(kLogNormal, kLogDb,
                            u"%s: playback query by next failed.(Error Code: 0x%08x)",
                            camera_text(ctx_.settings(), camera), result);
    }
    // Going backwards, readers stop at the beginning of the day. So look for an earlier day with
    // recordings.
    if (cameras_ || result != kStoreAtStart) return;
    if (const auto day = heads_.NearestRecordedDay(asked_, heads_.frame(camera).time, false)) {
        EndRange(camera, day->first);
    }
}

void LocalPlayback::EndRange(int camera, utime data_goes_on) {
    cameras_ = 0;
    next_data_ = {camera, data_goes_on};
}

bool LocalPlayback::SendMarker(uint32_t started) {
    if (next_data_) {
        const Block marker = Block::NextDataMarker(direction_, next_data_->time);
        if (!outlet_.TryMarker(started, marker, next_data_->camera)) return false;
    } else {
        if (!outlet_.TryMarker(started, Block::EndMarker(direction_))) return false;
        ctx_.shs().QuerySetQueryBit(0);
        outlet_.SetStarted(0);
    }
    running_ = false;
    return true;
}

}  // namespace zn
