#include "server/engine/streams/local/local_extract.h"

#include <algorithm>

#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"

namespace zn {

LocalExtract::LocalExtract(DvrSvrCtx& ctx, shstype kind, const std::atomic<bool>& stop)
    : ctx_(ctx), backup_(kind == kShsBackup), outlet_(ctx, kind, stop), heads_(ctx) {}

void LocalExtract::Run() {
    outlet_.Run([this](shsreq request) { Serve(request); }, [this] { return SendNext(); });
}

void LocalExtract::Serve(shsreq request) {
    switch (request) {
        case kReqQuery:
        case kReqStart:
            return TakeQuery();
        case kReqStop: {
            const uint32_t stopped = ~outlet_.started();
            heads_.Stop(stopped);
            outlet_.Empty(stopped);
            cameras_ &= ~stopped;
            return;
        }
        case kReqAudioStop:
            return heads_.StopSound(~outlet_.heard());
        case kReqThumbSearch:
            return backup_ ? void() : ThumbSch();
        case kReqThumbRetrieve:
            return backup_ ? void() : ThumbRet();
        default:
            return;
    }
}

void LocalExtract::TakeQuery() {
    uint64_t cameras;
    utime from, to;
    ShsServer& server = ctx_.shs();
    if (!(backup_ ? server.BackupGetQueryReq(cameras, from, to)
                  : server.AdvQueryGetQueryReq(cameras, from, to))) {
        return;
    }
    // Takes away what a console that died may have left: its last pictures, and cameras that it had
    // started.
    outlet_.Empty(kAllCameras);
    outlet_.SetStarted(outlet_.started() & cameras_of(cameras));
    if (backup_) heads_.CheckRange(from, to);
    cameras_ = heads_.Cue(cameras_of(cameras), from, true,
                          std::bind_front(&LocalExtract::LogCueFailure, this));
    end_ = to;
    running_ = true;
}

// False when there is nothing to do but wait.
bool LocalExtract::SendNext() {
    const uint32_t started = running_ ? outlet_.started() : 0;
    if (!started) return false;
    const int camera = heads_.Next(cameras_ & started, true);
    if (camera < 0 || (end_ != 0 && heads_.frame(camera).time > end_)) {
        const Block marker = backup_ ? heads_.BackupEndMarker() : Block::EndMarker(kStrmForward);
        if (!outlet_.TryMarker(started, marker)) return false;
        outlet_.SetStarted(0);
        heads_.Stop(kAllCameras);
        running_ = false;
        return true;
    }
    if (!outlet_.CanTake(camera)) return false;
    for (const Block& sound : heads_.sounds(camera)) outlet_.PutSound(camera, sound);
    if (backup_) heads_.picture(camera).WithRecordType(heads_.frame(camera).type);
    outlet_.Put(camera, heads_.picture(camera));
    const uint32_t result = heads_.Advance(camera, true, backup_ && outlet_.heard() >> camera & 1);
    if (result != kStoreOk) cameras_ &= ~camera_bit(camera);
    if (is_read_error(result)) LogReadFailure(camera, result);
    return true;
}

void LocalExtract::ThumbSch() {
    uint64_t cameras;
    utime from, to;
    uint32_t minutes;
    if (!ctx_.shs().AdvQueryGetThumbSchReq(cameras, from, to, minutes)) return;
    SendThumbnails(cameras_of(cameras), [&] {
        if (minutes == 0) return StillsSent{};
        return send_thumbnails(heads_, ThumbSearch{cameras, from, to, minutes}, outlet_.sender());
    });
    ctx_.shs().AdvQueryThumbSchStop();
}

void LocalExtract::ThumbRet() {
    uint64_t cameras;
    utime times[std::extent_v<decltype(ThumbRetrieval::times)>];
    if (!ctx_.shs().AdvQueryGetThumbRetReq(cameras, times)) return;
    ThumbRetrieval request{cameras, {}};
    for (size_t i = 0; i < std::size(times); ++i) request.times[i] = times[i];
    SendThumbnails(cameras_of(cameras),
                   [&] { return send_thumbnails(heads_, request, outlet_.sender()); });
    ctx_.shs().AdvQueryThumbRetStop();
}

void LocalExtract::SendThumbnails(uint32_t cameras, const std::function<StillsSent()>& send) {
    running_ = false;  // the query ends, because the thumbnails need its readers
    outlet_.Empty(kAllCameras);
    outlet_.SetStarted(cameras);  // the console is told only of started cameras' blocks
    if (send().needs_marker) outlet_.SendMarker(cameras, Block::EndMarker(kStrmForward));
    outlet_.Flush();
    outlet_.SetStarted(0);
    heads_.Stop(kAllCameras);
}

void LocalExtract::LogCueFailure(int camera, bool of_key_frame, uint32_t result) {
    ServerLog& log = ctx_.log();
    const std::u16string name = camera_text(ctx_.settings(), camera);
    if (backup_) {
        log.WriteLog(kLogNormal, kLogBackup, u"%s: backup query by %s failed.(Error Code: 0x%08x)",
                     name, of_key_frame ? u"id" : u"time", result);
    } else if (of_key_frame) {
        log.WriteLog(kLogNormal, kLogDb, u"%s: playback query by id failed.(Error Code: 0x%08x)",
                     name, result);
    } else {
        log.WriteLog(kLogNormal, kLogDb,
                     u"%s: advanced playback query by time failed.(Error Code: 0x%08x)", name,
                     result);
    }
}

void LocalExtract::LogReadFailure(int camera, uint32_t result) {
    if (backup_) return LogCueFailure(camera, false, result);
    ctx_.log().WriteLog(kLogNormal, kLogDb,
                        u"%s: advanced playback query by next failed.(Error Code: 0x%08x)",
                        camera_text(ctx_.settings(), camera), result);
}

}  // namespace zn
