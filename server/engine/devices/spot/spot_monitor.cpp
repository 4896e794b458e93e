#include "server/engine/devices/spot/spot_monitor.h"

#include <algorithm>
#include <numeric>

namespace zn {

SpotMonitor::SpotMonitor() { std::iota(cameras_.begin(), cameras_.end(), 0); }

void SpotMonitor::SetExtSpotDiv(int division) {
    if (division < 1 || division > kPlaces) return;
    CsGuard guard(lock_);
    if (division == division_) {
        first_ = first_ + division < kPlaces ? first_ + division : 0;
        return;
    }
    division_ = division;
    first_ = 0;
    in_sequence_ = false;
    status_ = kSpotStill;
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
    CsGuard guard(lock_);
    switch (command) {
        case kToggleSequence:
            if (division_ == kPlaces) return 1;
            RunSequence(!in_sequence_);
            [[fallthrough]];
        case kLeavePtz:
            status_ = in_sequence_ ? kSpotSequence : kSpotStill;
            return 1;
        case kEnterPtz:
            status_ = kSpotPtz;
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

void SpotMonitor::RunSequence(bool on) {
    constexpr int kStepEvery = 5000;
    in_sequence_ = on;
    if (!on) return;
    sequence_.Every(kStepEvery, [this] {
        CsGuard guard(lock_);
        if (in_sequence_) SetExtSpotDiv(division_);
    });
}

void SpotMonitor::Select(int division, int camera) {
    if (camera < 0) return SetExtSpotDiv(division);
    if (camera >= kPlaces) return;
    selected_ = camera;
    // When several cameras are shown, the selected one fills the screen only if it is to be turned.
    // When single cameras are shown, a sequence goes on.
    if (division_ != 1 ? status_ != kSpotPtz : in_sequence_) return;
    in_sequence_ = false;
    division_ = 1;
    first_ = camera;
}

SpotMonitor::Screen SpotMonitor::screen() const {
    CsGuard guard(lock_);
    const auto first = cameras_.begin() + first_;
    return {division_, {first, first + std::min(division_, kPlaces - first_)}, without_signal_};
}

}  // namespace zn
