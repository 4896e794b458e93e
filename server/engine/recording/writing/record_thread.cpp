#include "server/engine/recording/writing/record_thread.h"

#include <cstring>
#include <utility>

#include "common/time/utime.h"
#include "media/base/stream_header.h"
#include "media/base/video_formats.h"
#include "media/core/local/shs_server.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/states/audio_table.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/network/client_list.h"
#include "server/engine/recording/writing/recordings.h"
#include "server/engine/scheduling/scheduler.h"

namespace zn {

RecordThread::RecordThread(DvrSvrCtx& context, Recordings& recordings, PictureQueue& pictures)
    : context_(context), recordings_(recordings), pictures_(pictures) {
    thread_.Post([this] { Run(); });
}

void RecordThread::Run() {
    constexpr int kLookForConsoles = 100;  // ms, while no picture comes
    while (!pictures_.is_over()) {
        std::optional<CapturedPicture> picture = pictures_.Pop(kLookForConsoles);
        ServeLocalConsoles();
        if (!picture) continue;
        if (IsShownLive(*picture)) FillVideoStream(*picture);
        Record(*picture);
        pictures_.GiveBack(std::move(picture->pixels));
    }
}

// They sit at this PC, so their sound comes from its speakers and not through a stream.
void RecordThread::ServeLocalConsoles() {
    context_.shs().LiveStreamWork();
    int32_t camera;
    context_.shs().LiveGetAudioId(camera);
    const auto link = camera >= 0 ? context_.audio().GetAudioInfoByCamId(camera) : std::nullopt;
    const int input = link && link->is_heard() ? link->input : -1;
    if (std::exchange(heard_input_, input) != input) context_.capture().SetLiveAudio(input);
}

// While nobody looks, one a second is enough for whoever comes.
bool RecordThread::IsShownLive(const CapturedPicture& picture) {
    const utime second = picture.time / kSecond;
    return std::exchange(shown_second_[picture.camera], second) != second ||
           context_.shs().LiveIsConnected() || context_.clients().IsWatched(picture.camera);
}

void RecordThread::FillVideoStream(const CapturedPicture& picture) {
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
    if (picture.pixels.empty()) {
        AddStrmFtr(header, kFtrVideoLoss, &kLost, sizeof kLost);
    } else {
        std::memcpy(header + 1, picture.pixels.data(), size);
    }
    streams.LiveStreamUnlock(picture.camera);
    streams.LiveStreamUpdate(picture.camera);
    context_.clients().AnnounceLivePicture(picture.camera);
}

void RecordThread::Record(const CapturedPicture& picture) {
    SchdStatus1& scheduler = *context_.scheduler();
    RecordOrder order{.watermark = context_.store().watermark};
    if (!picture.pixels.empty()) {
        order.type = scheduler.GetCurRecType(picture.camera, picture.pixels.data(),
                                             picture.resolution, order.source);
        order.quality = scheduler.GetQuality(picture.camera);
    }
    if (order.type != kRecNotDue) recordings_.Record(picture, order);
}

}  // namespace zn
