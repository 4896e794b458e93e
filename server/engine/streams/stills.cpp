#include "server/engine/streams/stills.h"

#include "server/engine/streams/recorded_time.h"

namespace zn {
namespace {

// The first camera whose picture has exactly that time; -1 when there is none.
int seek_exactly(Playheads& heads, uint32_t cameras, utime time) {
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (cameras & camera_bit(camera) && heads.Seek(camera, time, true) == kStoreOk &&
            heads.frame(camera).time == time) {
            return camera;
        }
    }
    return -1;
}

// Sends the pictures from where the camera stands up to the first one for which `is_last` is true.
// That one gets `last_state`.
bool send_run(Playheads& heads, int camera, strmdir direction,
              const std::function<bool(const tagZNBFRAME&)>& is_last, strmst last_state,
              const SendBlock& send, StillsSent& sent) {
    do {
        const bool last = is_last(heads.frame(camera));
        if (!send(camera, heads.picture(camera).As(last ? last_state : kStrmBlock, direction))) {
            return false;
        }
        sent.any = true;
        if (last) return true;
    } while (heads.Advance(camera, direction == kStrmForward, false) == kStoreOk);
    return false;
}

// Sends the picture at which the camera stands, alone or from its key frame on.
bool send_picture(Playheads& heads, int camera, bool from_key_frame, strmst state,
                  const SendBlock& send, StillsSent& sent) {
    const tagZNBFRAME target = heads.frame(camera);
    const auto is_target = [&](const tagZNBFRAME& frame) {
        return frame.number == target.number || frame.time > target.time;
    };
    if (from_key_frame && heads.BackToKeyFrame(camera) != kStoreOk &&
        heads.OnToKeyFrame(camera) != kStoreOk)
        return false;
    return send_run(heads, camera, kStrmForward, is_target, state, send, sent);
}

// Backwards, cameras with pictures of the same time come in the opposite order too.
int next_backwards(const Playheads& heads, uint32_t cameras) {
    int next = heads.Next(cameras, false);
    for (int camera = next + 1; next >= 0 && camera < kMostCameras; ++camera) {
        if (cameras & camera_bit(camera) && heads.frame(camera).time == heads.frame(next).time) {
            next = camera;
        }
    }
    return next;
}

}  // namespace

StillsSent send_step(Playheads& heads, const MediaStep& request, const SendBlock& send) {
    const bool forward = request.direction == kStrmForward;
    const uint32_t found = heads.SeekAll(cameras_of(request.cameras), request.from, forward);
    StillsSent sent{.camera = forward ? heads.Next(found, true) : next_backwards(heads, found)};
    if (sent.camera < 0) return sent;
    const utime time = heads.frame(sent.camera).time;
    if (request.to != 0 && (forward ? time > request.to : time < request.to)) return sent;
    const auto is_key_frame = [](const tagZNBFRAME& frame) { return is_key(frame.kind); };
    sent.needs_marker =
        forward ? !send_picture(heads, sent.camera, request.step, kStrmLast, send, sent)
                : !send_run(heads, sent.camera, kStrmBackward, is_key_frame, kStrmLast, send, sent);
    return sent;
}

StillsSent send_goto(Playheads& heads, const MediaGoto& request, const SendBlock& send) {
    const bool from_key_frame = request.words[0], exactly = request.words[1];
    const uint32_t cameras = cameras_of(request.cameras);
    const utime limit = request.other_time;
    const int camera = exactly ? seek_exactly(heads, cameras, request.time)
                               : heads.Next(heads.SeekAll(cameras, request.time, true), true);
    StillsSent sent;
    if (camera < 0 || (limit != 0 && heads.frame(camera).time > limit)) return sent;
    sent.camera = camera;
    sent.needs_marker = !send_picture(heads, camera, from_key_frame, kStrmLast, send, sent);
    return sent;
}

StillsSent send_thumbnails(Playheads& heads, const ThumbSearch& request, const SendBlock& send) {
    const utime interval = request.value * kMinute, end = within_calendar(request.to);
    StillsSent sent{.needs_marker = false};
    bool delivered = true;
    const SendBlock watched = [&](int camera, const Block& block) {
        return delivered = send(camera, block);
    };
    for (utime from = within_calendar(request.from); delivered && from <= end;) {
        const int camera = heads.Next(heads.SeekAll(cameras_of(request.cameras), from, true), true);
        if (camera >= 0) sent.camera = camera;
        sent.needs_marker = camera < 0 || heads.frame(camera).time > end;
        if (sent.needs_marker) break;
        const utime empty_intervals =
            std::max<utime>(heads.frame(camera).time - from, 0) / interval;
        from += (empty_intervals + 1) * interval;
        send_picture(heads, camera, true, kStrmRangeEnd, watched, sent);
    }
    return sent;
}

StillsSent send_thumbnails(Playheads& heads, const ThumbRetrieval& request, const SendBlock& send) {
    StillsSent sent;
    for (size_t i = 0; i < std::size(request.times); ++i) {
        const utime time = request.times[i];
        const int camera = time > 0 ? seek_exactly(heads, cameras_of(request.cameras), time) : -1;
        if (camera < 0) continue;
        sent.camera = camera;
        send_picture(heads, camera, true, kStrmRangeEnd, send, sent);
    }
    sent.needs_marker = !sent.any;
    return sent;
}

}  // namespace zn
