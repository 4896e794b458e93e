#include "server/engine/streams/remote/media_session.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "server/engine/network/connection.h"
#include "server/engine/network/handler.h"
#include "server/engine/network/peers/passports.h"
#include "server/engine/streams/remote/remote_live.h"

namespace zn {
namespace {

template <class Record>
PacketView bytes_of(const Record& record) {
    return {reinterpret_cast<const uint8_t*>(&record), sizeof record};
}

strmdir direction_of(int32_t word) { return word == kStrmForward ? kStrmForward : kStrmBackward; }

}  // namespace

MediaSession::MediaSession(Connection& connection)
    : connection_(connection),
      ctx_(connection.handler().ctx()),
      client_(*connection.client()),
      session_(&ctx_.sks(), 0),
      heads_(ctx_),
      send_still_([this](int camera, const Block& block) { return SendStill(camera, block); }),
      recorded_(ctx_, session_, heads_,
                [this](int camera, const Block& block) { return SendFrame(camera, block); }) {}

// --- Requests -----------------------------------------------------------------------------------

// A body has exactly the length of its record.
template <class Body>
bool MediaSession::Call(bool (MediaSession::*handler)(const Body&), PacketView body) {
    Body request{};
    if constexpr (!std::is_same_v<Body, NoBody>) {
        if (body.size() != sizeof request) return false;
        std::memcpy(&request, body.data(), sizeof request);
    }
    return (std::is_same_v<Body, MediaLogin> || client_.media_login) && (this->*handler)(request);
}

bool MediaSession::Handle(uint32_t code, PacketView body) {
    // clang-format off
    switch (code) {
        case kMediaLogin:         return Call(&MediaSession::Login, body);
        case kMediaInfo:          return Call(&MediaSession::QueryInfo, body);
        case kMediaStreamFormat:  return Call(&MediaSession::QueryStreamFmt, body);
        case kMediaQueryRange:    return Call(&MediaSession::Query, body);
        case kMediaStart:         return Call(&MediaSession::Start, body);
        case kMediaStop:          return Call(&MediaSession::Stop, body);
        case kMediaStep:          return Call(&MediaSession::Step, body);
        case kMediaGoto:          return Call(&MediaSession::GoTo, body);
        case kMediaThumbSearch:   return Call(&MediaSession::ThumbSch, body);
        case kMediaThumbRetrieve: return Call(&MediaSession::ThumbRet, body);
        case kMediaAudioStart:    return Call(&MediaSession::StartAudio, body);
        case kMediaAudioStop:     return Call(&MediaSession::StopAudio, body);
        default:                  return true;  // the logout and the answer to a ping, too
    }
    // clang-format on
}

bool MediaSession::Login(const MediaLogin& request) {
    const ShownPassport shown{request.passport, static_cast<shstype>(request.kind)};
    const Passports& passports = connection_.handler().passports();
    const bool opens = client_.is_local() ? passports.IsKnown(shown.passport)
                                          : passports.Cameras(client_, shown).has_value();
    if (!opens || !connection_.AdmitMedia()) return Answer(kMediaLogin, kResultRefused);
    if (!client_.is_local()) client_.set_shown(shown);
    passport_ = shown.passport;
    session_.kind = shown.kind;
    session_.started = session_.queried = session_.audio = 0;
    client_.watched = client_.heard = 0;
    client_.media_login = true;
    return Answer(kMediaLogin);
}

bool MediaSession::QueryInfo(const NoBody&) {
    MEDINFO info{};
    ctx_.sks().makeup_mi(&info, session_.kind);
    return Answer(kMediaInfo, kResultOk, bytes_of(info));
}

bool MediaSession::QueryStreamFmt(const int32_t& camera) {
    STREAMFMT format{};
    SksServer& streams = ctx_.sks();
    if (!streams.LiveStreamLock(camera)) {
        return Answer(kMediaStreamFormat, kResultFailed, bytes_of(format));
    }
    std::memcpy(&format, &streams.LiveStreamGetFree(camera)->info_size, sizeof format);
    streams.LiveStreamUnlock(camera);
    return Answer(kMediaStreamFormat, kResultOk, bytes_of(format));
}

void MediaSession::TakeRange(const MediaRange& range) {
    session_.direction = session_.kind == kShsBackup ? kStrmForward : direction_of(range.direction);
    session_.start_time = range.from;
    session_.end_time = range.to;
    if (session_.kind == kShsBackup) heads_.CheckRange(range.from, range.to);
}

bool MediaSession::Query(const MediaRange& range) {
    TakeRange(range);
    const uint32_t cameras = plays_recordings() ? cameras_of(Allowed(range).cameras) : 0;
    session_.queried = heads_.Cue(cameras, range.from, session_.direction == kStrmForward);
    return Answer(kMediaQueryRange, session_.queried ? kResultOk : kResultFailed);
}

bool MediaSession::Start(const MediaRange& range) {
    TakeRange(range);
    const uint32_t cameras = cameras_of(range.cameras);
    session_.started |= cameras;
    session_.sent = false;
    fresh_ |= cameras;
    if (plays_recordings()) {
        // When playing backwards, a camera may end only after a key frame, even if that lies beyond
        // the range. A camera that has sent nothing yet may end, too, so each begins with
        // kFrameKey.
        std::ranges::fill(session_.picture_kinds, kFrameKey);
        const uint32_t wanted = cameras_of(session_.queried | cameras) & AllowedCameras();
        session_.queried =
            heads_.CueNearest(wanted, range.from, session_.direction == kStrmForward);
    }
    return Answer(kMediaStart);
}

bool MediaSession::Stop(const MediaBits& cameras) {
    heads_.Stop(cameras_of(cameras.bits));
    session_.started &= ~cameras.bits;
    session_.queried &= ~cameras.bits;
    session_.audio &= ~cameras.bits;
    return Answer(kMediaStop);
}

bool MediaSession::StartAudio(const MediaBits& cameras) {
    session_.audio |= cameras.bits;
    return true;
}

bool MediaSession::StopAudio(const MediaBits& cameras) {
    session_.audio &= ~cameras.bits;
    return true;
}

bool MediaSession::Step(const MediaStep& request) {
    EndStills(send_step(heads_, Allowed(request), send_still_),
              lowest_camera(cameras_of(request.cameras)), direction_of(request.direction));
    return Answer(kMediaStep);
}

bool MediaSession::GoTo(const MediaGoto& request) {
    const StillsSent sent = send_goto(heads_, Allowed(request), send_still_);
    EndStills(sent, lowest_camera(cameras_of(request.cameras)));
    // A go-to that finds nothing gets the answer of a failed stop, because consoles have always got
    // it so. Our own consoles ignore this answer and go by the end marker.
    return sent.any ? Answer(kMediaGoto) : Answer(kMediaStop, kResultFailed);
}

bool MediaSession::ThumbSch(const ThumbSearch& request) {
    if (request.value == 0) return false;
    const ThumbSearch allowed = Allowed(request);
    StillsSent sent = send_thumbnails(heads_, allowed, send_still_);
    // When the user has lost the right to one of the cameras meanwhile, the answer may have been
    // cut off.
    if (allowed.cameras & ~uint64_t{AllowedCameras()}) sent.needs_marker = true;
    EndStills(sent, -1);
    return Answer(kMediaThumbSearch);
}

bool MediaSession::ThumbRet(const ThumbRetrieval& request) {
    EndStills(send_thumbnails(heads_, Allowed(request), send_still_), -1);
    return Answer(kMediaThumbRetrieve);
}

void MediaSession::EndStills(const StillsSent& sent, int otherwise, strmdir direction) {
    if (!sent.needs_marker) return;
    SendFrame(sent.camera >= 0 ? sent.camera : otherwise, Block::EndMarker(direction));
}

bool MediaSession::Answer(uint32_t code, uint32_t result, PacketView body) {
    client_.SendPacket(make_packet(response_to(code), body, result, kMediaMagic));
    return true;
}

// --- Rights -------------------------------------------------------------------------------------

bool MediaSession::plays_recordings() const {
    return session_.kind == kShsQuery || session_.kind == kShsBackup ||
           session_.kind == kShsAdvQuery;
}

uint32_t MediaSession::AllowedCameras() {
    if (client_.is_local()) return kAllCameras;
    return connection_.handler()
        .passports()
        .Cameras(client_, {passport_, session_.kind})
        .value_or(0);
}

// The request, with only the cameras whose recordings the peer may see. The right to watch live
// opens no recordings.
template <class Request>
Request MediaSession::Allowed(Request request) {
    request.cameras &= plays_recordings() || client_.is_local() ? AllowedCameras() : 0;
    return request;
}

// --- Streaming ----------------------------------------------------------------------------------

bool MediaSession::Work() {
    if (!client_.media_login) return false;
    if (session_.kind == kShsLive) {
        WorkLive(AllowedCameras());
        return false;
    }
    if (!plays_recordings() || !session_.started) return false;
    recorded_.Step(AllowedCameras());
    return session_.started != 0;
}

void MediaSession::WorkLive(uint32_t allowed) {
    // All started cameras, also those that are not allowed now, so that a camera comes back when
    // its right does.
    client_.watched = cameras_of(session_.started);
    client_.heard = cameras_of(session_.audio) & allowed;
    const uint32_t fresh = std::exchange(fresh_, 0);
    const uint32_t due = (client_.TakeNewPictures() | fresh) & client_.watched;
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (!(due & camera_bit(camera))) continue;
        if ((fresh | ~allowed) & camera_bit(camera)) session_.sent_times[camera] = 0;
        if (!(allowed & camera_bit(camera))) continue;
        packets_.clear();
        connection_.handler().live().Fetch(camera, session_.sent_times[camera], packets_);
        client_.SendPacket(packets_);
    }
}

bool MediaSession::SendFrame(int camera, const Block& block) {
    packets_.clear();
    append_stream_packet(packets_, camera, block.header());
    return client_.SendPacket(packets_);
}

// Checks the right for each picture: one request can bring the pictures of a year, and its user may
// lose his right meanwhile.
bool MediaSession::SendStill(int camera, const Block& block) {
    return AllowedCameras() & camera_bit(camera) && SendFrame(camera, block);
}

}  // namespace zn
