#include "server/engine/context/states/stream_control.h"

#include "media/base/video_formats.h"

namespace zn {

StreamControl::StreamControl() {
    items_.fill({.uFrameRate = 10, .vrfResolution = 0x1102, .vqtQuality = 0x2102});
}

void StreamControl::SetTrsStreamControl(const cfgSET_NETSTREAM& streams) {
    CsGuard guard(lock_);
    std::copy_n(streams.items.begin(), std::min(streams.items.size(), kMostCameras),
                items_.begin());
}

cfgSET_NETSTREAM_ITEM StreamControl::Item(int camera) const {
    if (camera < 0 || camera >= kMostCameras) return {.uFrameRate = 0};
    CsGuard guard(lock_);
    return items_[camera];
}

SIZE StreamControl::GetTrsResolution(int camera) const {
    return frame_size(Item(camera).vrfResolution);
}

}  // namespace zn
