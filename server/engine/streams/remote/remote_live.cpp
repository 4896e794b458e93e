#include "server/engine/streams/remote/remote_live.h"

#include <algorithm>
#include <utility>

#include "common/time/utime.h"
#include "media/base/pixels/scale.h"
#include "media/base/stream_header.h"
#include "media/base/video_formats.h"
#include "media/core/local/shs_server.h"
#include "media/core/remote/sks_server.h"
#include "server/engine/context/capture/encoders.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/context/states/stream_control.h"
#include "server/engine/scheduling/scheduler.h"
#include "server/engine/streams/block.h"

namespace zn {
namespace {

constexpr int kStreamBytes = 409'600;  // the encoder keeps below it
constexpr int16_t kWholePicture = 1;
constexpr size_t kRecentPictures = 6;

int planar_bytes(SIZE size) { return size.cx * size.cy * 3 / 2; }

}  // namespace

void RemoteLive::InitSocketStream() {
    SksServer& streams = ctx_.sks();
    if (streams.LiveGetStreamCount() > 0) return;
    streams.LiveSetStreamCount(ctx_.GetCamCount());
    for (int camera = 0; camera < ctx_.GetCamCount(); ++camera) {
        if (streams.LiveCreateStream(camera, kStreamBytes)) continue;
        ctx_.log().WriteLog(kLogCritical, kLogSystem,
                            u"%s: Remote live buffer creation failed. out of memory.",
                            camera_text(ctx_.settings(), camera));
        return Close();
    }
}

void RemoteLive::Close() {
    ctx_.sks().Close();
    cameras_ = {};
}

void RemoteLive::Fetch(int camera, utime& sent, std::vector<uint8_t>& packets) {
    if (!ctx_.encoders().remote(camera) || !ctx_.sks().LiveStreamLock(camera)) return;
    // Sends what is ready before the next picture takes its place. Not to a newcomer, for whom it
    // may be hours old.
    if (sent != 0) AppendReady(camera, sent, packets);
    if (Taken taken; TakeRaw(camera, taken)) Encode(camera, taken);
    AppendReady(camera, sent, packets);
    ctx_.sks().LiveStreamUnlock(camera);
}

// A console that lacks only the last few pictures gets all of these. Any other gets the newest key
// frame and the newest picture after it, but nothing that it has already.
void RemoteLive::AppendReady(int camera, utime& sent, std::vector<uint8_t>& packets) {
    if (sent > cameras_[camera].encoded) sent = 0;  // the clock was set back
    for (const Recent& recent : cameras_[camera].recent) {
        if (sent == 0 || recent.before != sent) continue;
        packets.insert(packets.end(), recent.packet.begin(), recent.packet.end());
        sent = recent.time;
    }
    while (const STREAMHDR* const ready = ctx_.sks().LiveStreamAccessNewer(camera, sent)) {
        append_stream_packet(packets, camera, *ready);
        sent = ready->time;
    }
}

// Reads the raw picture with a copy of its header, because consoles on this PC can change the
// original meanwhile.
bool RemoteLive::TakeRaw(int camera, Taken& taken) {
    STREAMHDR* raw;
    if (!ctx_.shs().LiveStreamLock(camera, raw, 0, 1)) return false;
    taken.header = *raw;
    const utime time = taken.header.time;
    const bool is_new = time > 0 && time != std::exchange(cameras_[camera].seen, time);
    const bool got = is_new && taken.header.kind == kStrmVideo && IsLiveDue(camera, time) &&
                     CopyScaled(camera, *raw, taken);
    const uint8_t* payload;
    int32_t at, length;
    sfit type;
    for (int more = got && FirstStrmFtrItem(raw, &at);
         more && GetStrmFtrItem(raw, at, &payload, &length, &type);
         more = NextStrmFtrItem(raw, &at)) {
        if (type == kFtrOpaque) taken.opaque.assign(payload, payload + length);
        if (type == kFtrVideoLoss && length == sizeof taken.video_loss) {
            std::copy_n(payload, length, reinterpret_cast<uint8_t*>(&taken.video_loss));
        }
    }
    ctx_.shs().LiveStreamUnlock(camera);
    return got;
}

// The rate is kept on average, so that a picture that comes a little early is not passed over.
bool RemoteLive::IsLiveDue(int camera, utime time) {
    const StreamControl& control = ctx_.streams();
    const int rate = control.IsUseNetStreamControl(camera) ? control.GetTrsFramerate(camera) : 0;
    const utime interval = rate > 0 ? kSecond / rate : 0;
    Camera& state = cameras_[camera];
    if (time < state.encoded) state.due = 0;
    if (time < state.due) return false;
    state.due = time - state.due < interval ? state.due + interval : time + interval * 3 / 4;
    return true;
}

// Pictures are scaled by whole ratios only. When none gives the wanted size, the picture keeps the
// size in which it was captured.
bool RemoteLive::CopyScaled(int camera, const STREAMHDR& raw, Taken& taken) {
    const uint8_t* const source = reinterpret_cast<const uint8_t*>(&raw + 1);
    const SIZE size = frame_size(taken.header.video.resolution);
    if (size.cx == 0 || planar_bytes(size) > kVideoCapacity) return false;
    const SIZE wanted = ctx_.streams().IsUseNetStreamControl(camera)
                            ? ctx_.streams().GetTrsResolution(camera)
                            : size;
    std::vector<uint8_t>& picture = cameras_[camera].picture;
    picture.resize(std::max(planar_bytes(size), planar_bytes(wanted)));
    if ((wanted.cx != size.cx || wanted.cy != size.cy) &&
        scaleb_yv12(picture.data(), wanted.cx, wanted.cy, wanted.cx, source, size.cx, size.cy,
                    size.cx)) {
        uint16_t& resolution = taken.header.video.resolution;
        resolution = resolution_code(wanted) | (resolution & kShapeBits);
    } else {
        std::copy_n(source, planar_bytes(size), picture.data());
    }
    return true;
}

bool RemoteLive::Prepare(int camera, Encoder& encoder, uint16_t resolution) {
    if (encoder.GetVidRslFmt() != resolution && !encoder.Create(resolution)) {
        ctx_.log().WriteLog(kLogCritical, kLogSystem,
                            u"%s: out of memory. remote live encoder creation fail.",
                            camera_text(ctx_.settings(), camera));
        return false;
    }
    // Without a stream setting, the camera is sent in the quality in which it is recorded.
    const int quality = ctx_.streams().IsUseNetStreamControl(camera)
                            ? ctx_.streams().GetTrsQuality(camera)
                            : ctx_.scheduler()->GetQuality(camera);
    if (quality > 0) encoder.SetVal(Encoder::kQuality, quality);
    return true;
}

void RemoteLive::Encode(int camera, const Taken& taken) {
    Encoder& encoder = *ctx_.encoders().remote(camera);
    Camera& state = cameras_[camera];
    const STREAMHDR& raw = taken.header;
    if (!Prepare(camera, encoder, raw.video.resolution)) return;
    STREAMHDR* const block = ctx_.sks().LiveStreamGetFree(camera);
    const bool whole = raw.time < state.encoded || raw.time - state.encoded > kSecond;
    const int length = encoder.Encode(state.picture.data(), reinterpret_cast<uint8_t*>(block + 1),
                                      whole ? kWholePicture : 0);
    if (length < 0) {
        ctx_.log().WriteLog(kLogCritical, kLogSystem, u"%s: encoding a remote live frame fail.",
                            camera_text(ctx_.settings(), camera));
        return;
    }
    SetVidStrmHdr(block, encoder.GetTypeId(), raw.video.resolution, raw.video.pixel_format,
                  encoder.GetFrameType(), kStrmBlock, kStrmForward, raw.time, block->capacity,
                  length, 0);
    if (taken.video_loss) {
        AddStrmFtr(block, kFtrVideoLoss, &taken.video_loss, sizeof taken.video_loss);
    }
    const size_t room = sizeof *block + kStreamBytes - block_size(*block);
    if (!taken.opaque.empty() &&
        sizeof(STREAMFTR) + sizeof(STREAMFTRITEM) + taken.opaque.size() <= room) {
        AddStrmFtr(block, kFtrOpaque, taken.opaque.data(), static_cast<int>(taken.opaque.size()));
    }
    ctx_.sks().LiveStreamReleaseFree(camera, block->frame_kind);
    if (state.recent.size() == kRecentPictures) state.recent.pop_front();
    state.recent.push_back({std::exchange(state.encoded, raw.time), raw.time, {}});
    append_stream_packet(state.recent.back().packet, camera, *block);
}

}  // namespace zn
