#include "server/engine/recording/capture/live_feed.h"

#include <cstring>
#include <utility>

#include "common/time/utime.h"
#include "media/base/stream_header.h"
#include "media/base/video_formats.h"
#include "media/core/local/shs_server.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/states/audio_table.h"
#include "server/engine/network/peers/client_list.h"

namespace zn {

void LiveFeed::ServeLocalConsoles() {
    context_.shs().LiveStreamWork();
    int32_t camera;
    context_.shs().LiveGetAudioId(camera);
    const auto link = camera >= 0 ? context_.audio().GetAudioInfoByCamId(camera) : std::nullopt;
    const int input = link && link->is_heard() ? link->input : -1;
    if (heard_input_.exchange(input) == input) return;
    sound_card_.Post([this] { context_.capture().SetLiveAudio(heard_input_); });
}

// While nobody watches, one picture a second is enough for the next console that comes.
void LiveFeed::Show(const CapturedPicture& picture) {
    const utime second = picture.time / kSecond;
    if (std::exchange(shown_second_[picture.camera], second) != second ||
        context_.shs().LiveIsConnected() || context_.clients().IsWatched(picture.camera)) {
        FillVideoStream(picture);
    }
}

void LiveFeed::FillVideoStream(const CapturedPicture& picture) {
    constexpr int32_t kLost = 1;
    constexpr int kFrame =
        sizeof(STREAMHDR) + sizeof(STREAMFTR) + sizeof(STREAMFTRITEM) + sizeof kLost;
    context_.capture().SetCamResolution(picture.camera, picture.resolution);
    const int size = vdf_calc_size(picture.resolution, kCapturedYvu);
    ShsServer& streams = context_.shs();
    STREAMHDR* header;
    if (!streams.LiveStreamLock(picture.camera, header, kFrame + size, 1)) return;
    SetVidStrmHdr(header, {}, picture.resolution, kCapturedYvu, 0, kStrmBlock, kStrmForward,
                  picture.time, size, size, 0);
    if (const uint8_t* const luma = picture.pixels.get()) {
        const int pixels = size * 2 / 3;
        auto* const out = reinterpret_cast<uint8_t*>(header + 1);
        // The captured picture has U before V, the stream has V before U.
        std::memcpy(out, luma, pixels);
        std::memcpy(out + pixels, luma + pixels * 5 / 4, pixels / 4);
        std::memcpy(out + pixels * 5 / 4, luma + pixels, pixels / 4);
    } else {
        AddStrmFtr(header, kFtrVideoLoss, &kLost, sizeof kLost);
    }
    streams.LiveStreamUnlock(picture.camera);
    streams.LiveStreamUpdate(picture.camera);
    context_.clients().AnnounceLivePicture(picture.camera);
}

}  // namespace zn
