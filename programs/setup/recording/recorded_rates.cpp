#include "programs/setup/recording/recorded_rates.h"

#include "app/panels/shared/panel_help.h"
#include "media/base/video_formats.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/setup_line.h"

namespace zn {

std::vector<CameraRates> recorded_rates(const cfgSET_CAMABL_INFO& type) {
    std::vector<CameraRates> rates;
    for (int i = 0; i < setup_line().GetCamCount(); ++i) {
        const cfgSET_FRAME_INFO& frame = type.frames.get(i);
        const bool has_size = frame_size(frame.vrfResFmt).cx;
        rates.push_back({.used = is_in_use(i),
                         .rate = frame.uFrameRate,
                         .emergency_rate = frame.uFrameRateX,
                         .resolution = has_size ? frame.vrfResFmt
                                                : resolution_code({frame.uWidth, frame.uHeight}),
                         .quality = frame.vqtRecQlt});
    }
    return rates;
}

Board recorder_board() {
    constexpr uint16_t kOneChipForAll = 2;
    const bool one = current_ctx() && current_ctx()->GetSvrModel() == kOneChipForAll;
    return one ? Board{.chips = 1, .inputs = 16} : Board{};
}

}  // namespace zn
