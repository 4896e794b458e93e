#include "server/engine/streams/remote/recorded_stream.h"

#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"

namespace zn {

void RecordedStream::Step(uint32_t allowed) {
    constexpr int kPicturesBetweenRequests = 32;
    // The user may have lost his right to some cameras, or his hours may be over.
    if (session_.kind == kShsBackup) heads_.Withhold(streaming() & ~allowed);
    session_.queried &= allowed;
    for (int i = 0; i < kPicturesBetweenRequests && session_.started; ++i) {
        const int camera = heads_.Next(streaming(), forward());
        if (camera < 0) {
            // Sends the marker for a started camera, because consoles ignore what comes for others.
            Finish(lowest_camera(cameras_of(session_.started)));
        } else if (session_.kind == kShsQuery) {
            PlayOne(camera, allowed);
        } else if (session_.kind == kShsBackup) {
            BackUpOne(camera);
        } else {
            SearchOne(camera);
        }
    }
}

void RecordedStream::PlayOne(int camera, uint32_t allowed) {
    const tagZNBFRAME frame = heads_.frame(camera);
    if (IsBeyondEnd(camera)) {
        // When playing backwards, a camera goes on beyond the end time until it has sent a key
        // frame, because the console needs it to decode the pictures that were sent before.
        if (forward() || !session_.sent) {
            session_.queried = 0;
            return SendNextData(camera, frame.time);
        }
        if (is_key(session_.picture_kinds[camera])) {
            Drop(camera);
            if (!streaming()) SendNextData(camera, frame.time);
            return;
        }
        if (is_key(frame.kind)) {
            SendPicture(camera, kStrmBlock);
            Drop(camera);
            if (streaming()) return;
            Finish(camera);
            return SendNextData(camera, frame.time);
        }
    }
    SendPicture(camera, kStrmBlock);
    const uint32_t started = cameras_of(session_.started), result = Advance(camera);
    if (streaming()) return;
    // Going backwards, readers stop at the beginning of the day. So look for an earlier day with
    // recordings.
    const auto day = result == kStoreAtStart
                         ? heads_.NearestRecordedDay(started & allowed, frame.time, false)
                         : std::nullopt;
    if (!day) return Finish(camera);
    SendNextData(camera, day->first);
    Clear();
}

void RecordedStream::BackUpOne(int camera) {
    if (!session_.sent && IsBeyondEnd(camera)) return Finish(camera);
    // This picture is not the last if another camera has one at exactly the end time, too.
    const int other = heads_.Next(streaming() & ~camera_bit(camera), true);
    const bool last = ReachesEnd(camera) && (other < 0 || IsBeyondEnd(other));
    heads_.picture(camera).WithRecordType(heads_.frame(camera).type);
    // Consoles stop reading at a picture with kStrmLast. So no picture gets it when the end marker
    // has to tell that something is missing.
    SendPicture(camera, last && heads_.HasAll() ? kStrmLast : kStrmBlock);
    if (last) return Finish(camera);
    if (const uint32_t result = Advance(camera); is_read_error(result)) {
        ctx_.log().WriteLog(kLogNormal, kLogBackup,
                            u"%s: backup query by next failed.(Error Code: 0x%08x)",
                            camera_text(ctx_.settings(), camera), result);
    }
}

void RecordedStream::SearchOne(int camera) {
    if (!session_.sent && IsBeyondEnd(camera)) {
        send_(camera, Block::RangeMarker(session_.direction));
        return Clear();
    }
    if (!ReachesEnd(camera) || (!forward() && !is_key(heads_.frame(camera).kind))) {
        SendPicture(camera, kStrmBlock);
        Advance(camera);
        return;
    }
    Drop(camera);
    if (!forward() && streaming()) return SendPicture(camera, kStrmBlock);
    SendPicture(camera, forward() ? kStrmNoFrame : kStrmLast);
    Clear();
}

bool RecordedStream::IsBeyondEnd(int camera) const {
    return ReachesEnd(camera) && heads_.frame(camera).time != session_.end_time;
}

bool RecordedStream::ReachesEnd(int camera) const {
    const utime time = heads_.frame(camera).time, end = session_.end_time;
    return end != 0 && (forward() ? time >= end : time <= end);
}

void RecordedStream::SendPicture(int camera, strmst state) {
    if (session_.audio & camera_bit(camera)) {
        for (const Block& sound : heads_.sounds(camera)) send_(camera, sound);
    }
    send_(camera, heads_.picture(camera).As(state, session_.direction));
    session_.picture_kinds[camera] = heads_.frame(camera).kind;
    session_.sent = true;
}

uint32_t RecordedStream::Advance(int camera) {
    const uint32_t result = heads_.Advance(camera, forward(), session_.audio >> camera & 1);
    if (result != kStoreOk) Drop(camera);
    return result;
}

void RecordedStream::SendNextData(int camera, utime time) {
    send_(camera, Block::NextDataMarker(session_.direction, time));
}

void RecordedStream::Finish(int camera) {
    send_(camera, session_.kind == kShsBackup ? heads_.BackupEndMarker()
                                              : Block::EndMarker(session_.direction));
    Clear();
}

}  // namespace zn
