#include "server/engine/context/states/stream_control.h"

#include "media/base/video_formats.h"

namespace zn {

// Bits 0 to 3 the step, 8 to 11 the family of recorders; 0x1000 for recording, 0x2000 for transfer.
int quality_of_code(uint16_t code) {
    static const int32_t* const kTables[][2] = {{vqt_tab_zn_trs, vqt_tab_zn_rec},
                                                {vqt_tab_816_trs, vqt_tab_816_rec},
                                                {vqt_tab_304_trs, vqt_tab_304_rec},
                                                {vqt_tab_616_trs, vqt_tab_616_rec},
                                                {vqt_tab_716_trs, vqt_tab_716_rec}};
    const size_t step = (code & 0xF) - 1, family = (code >> 8 & 0xF) - 1;
    if (code < 0x1000 || step >= std::size(vqt_tab_zn_rec) || family >= std::size(kTables))
        return 0;
    return std::max(0, kTables[family][code >> 12 & 1][step]);
}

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
