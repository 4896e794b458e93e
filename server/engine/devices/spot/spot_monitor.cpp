#include "server/engine/devices/spot/spot_monitor.h"

#include <algorithm>
#include <numeric>

namespace zn {

SpotMonitor::SpotMonitor() { std::iota(cameras_.begin(), cameras_.end(), 0); }

void SpotMonitor::SetExtSpotDiv(int division) {
    if (division < 1 || division > kPlaces) return;
    CsGuard guard(lock_);
    if (division == view_.division) {
        view_.first = view_.first + division < kPlaces ? view_.first + division : 0;
    } else {
        view_ = {.division = division};
    }
}

int SpotMonitor::SetExtSpotDisp(std::span<const Place> places) {
    const auto is_outside = [](const Place& place) { return place.position >= kPlaces; };
    if (places.empty() || std::ranges::any_of(places, is_outside)) return 0;
    CsGuard guard(lock_);
    for (const Place& place : places) cameras_[place.position] = place.camera;
    return 1;
}

void SpotMonitor::SetExtSpotCamSig(int camera, bool on) {
    CsGuard guard(lock_);
    const uint64_t bit = uint64_t{1} << camera;
    without_signal_ = on ? without_signal_ & ~bit : without_signal_ | bit;
}

int SpotMonitor::SetExtSpotCmd(uint32_t command, std::span<const uint8_t> body) {
    constexpr int kStepEvery = 5000;
    CsGuard guard(lock_);
    switch (command) {
        case kToggleSequence:
            if (view_.division == kPlaces) return 1;
            view_.in_sequence = !view_.in_sequence;
            if (view_.in_sequence) sequence_.Every(kStepEvery, [this] { StepSequence(); });
            [[fallthrough]];
        case kLeavePtz:
            view_.turns_camera = false;
            return 1;
        case kEnterPtz:
            view_.turns_camera = true;
            return 1;
        case kSelect: {
            int32_t words[2] = {};
            std::ranges::copy(body.first(std::min(body.size(), sizeof words)),
                              reinterpret_cast<uint8_t*>(words));
            Select(words[0], words[1]);
            return 1;
        }
    }
    return 0;
}

void SpotMonitor::StepSequence() {
    CsGuard guard(lock_);
    if (view_.in_sequence) SetExtSpotDiv(view_.division);
}

void SpotMonitor::Select(int division, int camera) {
    if (camera < 0) return SetExtSpotDiv(division);
    if (camera >= kPlaces) return;
    selected_ = camera;
    // The selected camera fills the screen in two cases only: one camera is shown and no sequence
    // is running, or several cameras are shown and the user wants to turn the selected one.
    if (view_.division == 1 ? view_.in_sequence : !view_.turns_camera) return;
    view_ = {.division = 1, .first = camera, .turns_camera = view_.turns_camera};
}

uint16_t SpotMonitor::GetExtSpotSts() const {
    CsGuard guard(lock_);
    return view_.turns_camera ? kSpotPtz : view_.in_sequence ? kSpotSequence : kSpotStill;
}

SpotMonitor::Screen SpotMonitor::screen() const {
    CsGuard guard(lock_);
    const auto first = cameras_.begin() + view_.first;
    const int count = std::min(view_.division, kPlaces - view_.first);
    return {view_.division, {first, first + count}, without_signal_};
}

}  // namespace zn
