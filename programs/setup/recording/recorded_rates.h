// The frame rate, size and quality that a type of the recording schedule has for each camera.
#pragma once

#include "config/records/cameras.h"
#include "programs/setup/page/cameras/camera_rates.h"

namespace zn {

std::vector<CameraRates> recorded_rates(const cfgSET_CAMABL_INFO& type);
// The capture board of the current recorder's model.
Board recorder_board();

}  // namespace zn
