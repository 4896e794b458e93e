#include "server/engine/devices/spot/spot_outputs.h"

#include "common/time/utime.h"
#include "config/records/devices.h"
#include "server/engine/scheduling/event_types.h"

namespace zn {

void SpotOutputs::SetThrExtOut(const cfgSET_EXTOUT& record, uint64_t used) {
    std::lock_guard guard(lock_);
    outputs_.assign(record.spots.size(), {});
    for (int i = 0; i < record.spots.size(); i++) {
        Output& output = outputs_[i];
        output.dwell = record.spots[i].uDwellTime * kSecond;
        for (int camera = 0; camera < kScheduledCameras; camera++) {
            if (has_bit(record.spots[i].cbCam & used, camera)) output.cameras.push_back(camera);
        }
        ShowPosition(i, 0);
        if (output.cameras.size() > 1) KeepStepping();
    }
}

int SpotOutputs::SetThrSpotFullEvent(int output, int camera, uint16_t state, int seconds, bool on) {
    std::lock_guard guard(lock_);
    if (output < 0 || output >= std::ssize(outputs_)) return 0;
    if (on && (camera < 0 || camera >= kScheduledCameras)) return 0;
    outputs_[output].state = on ? state : 0;
    outputs_[output].until = on ? clock_() + seconds * kSecond : 0;
    if (on) show_(output + 1, camera + 1);
    KeepStepping();
    return 1;
}

void SpotOutputs::Step() {
    std::lock_guard guard(lock_);
    for (int i = 0; i < std::ssize(outputs_); i++) {
        const Output& output = outputs_[i];
        const bool stays =
            output.state == kHold || (output.state == kSequence && output.cameras.size() < 2);
        if (!stays && clock_() >= output.until) ShowPosition(i, output.position + 1);
    }
}

void SpotOutputs::ShowPosition(int index, size_t position) {
    Output& output = outputs_[index];
    output.position = position < output.cameras.size() ? position : 0;
    output.state = kSequence;
    output.until = clock_() + output.dwell;
    show_(index + 1, output.cameras.empty() ? 0 : output.cameras[output.position] + 1);
}

void SpotOutputs::KeepStepping() {
    constexpr int kStepEvery = 100;
    thread_.Every(kStepEvery, [this] { Step(); });
}

}  // namespace zn
