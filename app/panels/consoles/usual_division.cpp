#include "app/panels/consoles/usual_division.h"

#include "app/context/recorders/app_ctx.h"
#include "client/media/display/display.h"

namespace zn {

int usual_division(const AppCtx& recorder, int cameras) {
    constexpr uint32_t kNotShown = kCameraOff | kCameraCovert;
    while (cameras > 1 && recorder.GetCamState(cameras - 1) & kNotShown) --cameras;
    int division = std::max(cameras, 1);
    while (!MdDisp::IsSupportedDiv(division)) ++division;
    return division;
}

}  // namespace zn
